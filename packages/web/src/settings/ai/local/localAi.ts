/*
 * Runs a chosen language model in a web worker and keeps the device's preferences for local AI,
 * those for Ollama included. `generateLocal` insists on a known model with consent, has it loaded
 * unless the shelf reports it ready, and then asks the worker, collecting the tokens as they come.
 * The shelf and `generateLocal` share one worker client, so loading, answering and interrupting
 * all go through it.
 */
import type { ChatTurn, LlmRequest } from '@/pendro/voice/models/messages'
import { createModelShelf, withConsent } from '@/pendro/voice/models/modelShelf'
import { createWorkerClient } from '@/pendro/voice/models/workerClient'
import { consentsIn, devicePrefs, fieldsOf, textOfAtMost } from '@/stores/device/devicePrefs'
import { findLocalModel, formatModelSize, hasWebGpu, LOCAL_MODELS, type LocalModel } from './localModels'

export { isModelCached as isLocalModelCached } from '@/pendro/voice/models/modelCache'

export interface LocalAiPrefs {
  engine: 'off' | 'browser' | 'ollama'
  browserModel: string
  /** The models whose download the user has allowed. */
  consented: string[]
  ollamaUrl: string
  ollamaModel: string
}

interface GenerateOptions {
  maxTokens?: number
  /** Is given the whole text so far. */
  onToken?: (text: string) => void
  /** Ends the answer early; what is there by then is the result. */
  signal?: AbortSignal
}

/**
 * Thrown in place of a download: the message is the question to put to the user, and `code` lets a
 * caller recognise the case and come back with consent.
 */
export class LocalModelConsentError extends Error {
  override readonly name = 'LocalModelConsentError'
  readonly code = 'consent_required'

  constructor(readonly model: LocalModel) {
    super(
      `Für die lokale KI lade ich einmalig „${model.name}“ (${formatModelSize(model.mb)}). Erlaubst Du den Download?`,
    )
  }
}

/**
 * Takes a value of any shape and narrows it field by field; an engine other than `browser` or
 * `ollama` becomes `off`.
 */
export function normalizeLocalAiPrefs(value: unknown): LocalAiPrefs {
  const { engine, browserModel, consented, ollamaUrl, ollamaModel } = fieldsOf(value)
  return {
    engine: engine === 'browser' || engine === 'ollama' ? engine : 'off',
    browserModel: textOfAtMost(300, browserModel),
    consented: consentsIn(consented),
    ollamaUrl: textOfAtMost(300, ollamaUrl),
    ollamaModel: textOfAtMost(200, ollamaModel),
  }
}

export const {
  prefs: localAiPrefs,
  load: loadLocalAiPrefs,
  set: setLocalAiPrefs,
} = devicePrefs('zandro.localAi', normalizeLocalAiPrefs)

const worker = createWorkerClient<LlmRequest>(
  () =>
    new Worker(new URL('../../../pendro/voice/models/llm.worker.ts', import.meta.url), { type: 'module' }),
  'Die lokale KI ist abgestürzt.',
)

const shelf = createModelShelf({
  keepConsent: (id) => setLocalAiPrefs(withConsent(id)),
  // The assertion relies on the id being one of `LOCAL_MODELS`, which `downloadLocalModel` checks
  // before it calls the shelf.
  load: (model, onProgress) =>
    worker.ask({ type: 'load', model, dtype: findLocalModel(model)!.dtype }, { onProgress }),
  stopWorker: worker.stop,
})

export const localModelStateOf = shelf.stateOf

export const refreshLocalModelState = () => shelf.refresh(LOCAL_MODELS)

/**
 * The id, the consent and WebGPU are checked in this order, and the first that fails decides the
 * error.
 */
export async function downloadLocalModel(id: string, { consent = false } = {}): Promise<void> {
  const model = findLocalModel(id)
  if (!model) throw new Error('Unbekanntes Modell.')
  if (!consent) throw new LocalModelConsentError(model)
  if (!hasWebGpu())
    throw new Error('WebGPU ist hier nicht verfügbar – nimm Chrome, Edge oder die Desktop-App.')
  return shelf.download(id)
}

/**
 * If the shelf fails to remove the model, the preferences stay as they were. Consent goes too, so
 * a later download has to ask again. The choice is emptied only if it was this model, and then
 * `browser` turns to `off` while `ollama` stays.
 */
export async function deleteLocalModel(id: string) {
  await shelf.remove(id)
  await setLocalAiPrefs(({ consented, browserModel, engine }) => ({
    consented: consented.filter((other) => other !== id),
    ...(browserModel === id && { browserModel: '', engine: engine === 'browser' ? 'off' : engine }),
  }))
}

export async function generateLocal(
  messages: ChatTurn[],
  { maxTokens = 512, onToken, signal }: GenerateOptions = {},
  id = localAiPrefs.browserModel,
): Promise<string> {
  const model = findLocalModel(id)
  if (!model) throw new Error('Wähle zuerst ein Modell für die lokale KI.')
  if (!localAiPrefs.consented.includes(id)) throw new LocalModelConsentError(model)
  if (localModelStateOf(id).status !== 'ready') await downloadLocalModel(id, { consent: true })
  // The download doesn't know the signal, so an abort during it is noticed only here; without this
  // check the worker would still be asked for an answer.
  if (signal?.aborted) return ''

  let soFar = ''
  function take(text: string) {
    soFar += text
    onToken?.(soFar)
  }
  signal?.addEventListener('abort', worker.interrupt)
  try {
    const request = { type: 'generate', model: id, dtype: model.dtype, messages, maxTokens } as const
    // An interrupted answer may come back empty, and then the collected tokens are the result. A
    // result with text wins over them.
    return String(await worker.ask(request, { onToken: take })) || soFar.trim()
  } finally {
    // Needed after a failure too: a signal that outlives this call could otherwise interrupt a
    // later answer in the shared worker.
    signal?.removeEventListener('abort', worker.interrupt)
  }
}
