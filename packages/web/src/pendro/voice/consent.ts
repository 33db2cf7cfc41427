import { h, render } from 'vue'
import { isAbortError } from '@/api/errors'
import { onSessionEnd, watchSession } from '@/api/session'
import { isLoadFailure, reportUnless } from '@/platform/failures'
import { isWhisperReady, whisperModel, whisperSupported, type WhisperModel } from './models/whisper'
import { abortedWork } from './models/workerClient'

/**
 * Asks whether the model may be downloaded, and gives true once it is ready. With `fallback`, the user can also
 * dictate without it; the question then fails as an aborted request does when it gets no answer.
 */
export type ConsentHandler = (model: WhisperModel, options: { fallback: boolean }) => Promise<boolean>

/** Until the page is loaded again. The next user has not read yet where the sound goes, and is asked anew. */
const refusedModels = new Set<string>()
onSessionEnd(() => refusedModels.clear())

let ownHandler: ConsentHandler | undefined
let openQuestion: Promise<boolean> | undefined

export const mountConsentDialog: ConsentHandler = async (model, { fallback }) => {
  const { default: ConsentDialog } = await import('./ConsentDialog.vue')
  const host = document.body.appendChild(document.createElement('div'))
  return new Promise((resolve, reject) => {
    const release = onSessionEnd(() => onDone(false))
    function onDone(isReady: boolean | null) {
      release()
      render(null, host)
      host.remove()
      if (isReady === null) reject(abortedWork())
      else resolve(isReady)
    }
    render(h(ConsentDialog, { model, fallback, onDone }), host)
  })
}

const consentHandler = () => ownHandler ?? (typeof document === 'undefined' ? undefined : mountConsentDialog)

export const setWhisperConsentHandler = (handler: ConsentHandler) => void (ownHandler = handler)

export const canAskWhisperConsent = () => !!consentHandler()

export const declineWhisperConsent = (id = whisperModel().id) => void refusedModels.add(id)

export const whisperDeclined = (id = whisperModel().id) => refusedModels.has(id)

/** Whether the model may be used on the device. Callers who come at the same moment share one question. */
export async function ensureWhisperModel({
  model = whisperModel(),
  ask = true,
  fallback = false,
}: { model?: WhisperModel; ask?: boolean; fallback?: boolean } = {}): Promise<boolean> {
  if (!whisperSupported()) return false
  if (await isWhisperReady(model.id)) return true
  const handler = consentHandler()
  if (!ask || whisperDeclined(model.id) || !handler) return false

  const isSameSession = watchSession()
  openQuestion ??= handler(model, { fallback })
    .catch((failure) => {
      if (isAbortError(failure)) throw failure
      reportUnless(failure, isLoadFailure)
      return false
    })
    .finally(() => (openQuestion = undefined))
  const isAllowed = (await openQuestion) && (await isWhisperReady(model.id))
  if (!isAllowed && isSameSession()) declineWhisperConsent(model.id)
  return isAllowed
}
