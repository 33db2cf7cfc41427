import { readonly, shallowReactive } from 'vue'
import { API_MESSAGES, ApiError, errorMessage, isKnownFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { reportUnless } from '@/platform/failures'

export interface ConfirmRequest {
  title?: string
  text?: string
  /** Listed under the text, one line each. */
  details?: readonly string[]
  confirmLabel?: string
  cancelLabel?: string
  danger?: boolean
  /** No isn't to leave all as it is, either: closed unanswered, the question ends what asked it, as an aborted call. */
  needsAnswer?: boolean
  /** Runs on yes. The dialog stays busy meanwhile, and open with the message when it fails. */
  action?: () => Promise<unknown>
}

interface PendingConfirm {
  readonly request: ConfirmRequest
  readonly settle: (confirmed: boolean | Promise<never>) => void
}

const state = shallowReactive({
  current: null as PendingConfirm | null,
  busy: false,
  error: null as string | null,
})

/** What the one dialog shows. */
export const confirmState = readonly(state)

function showNext(next: PendingConfirm | null) {
  state.current = next
  state.busy = false
  state.error = null
}

/** The user has closed the question, a newer one takes its place, or the session ends. */
function leaveUnanswered() {
  const pending = state.current
  showNext(null)
  pending?.settle(
    !!pending.request.needsAnswer && Promise.reject(new ApiError(0, 'aborted', API_MESSAGES.aborted)),
  )
}

/**
 * Asks the user in the one dialog of the app. Gives true once they said yes and the action succeeded; false when
 * they declined, or when a newer question took the place of this one.
 */
export function confirm(request: ConfirmRequest): Promise<boolean> {
  leaveUnanswered()
  return new Promise((settle) => showNext({ request, settle }))
}

/** Asks whether edits may be lost. When `settled` comes first, such as with the end of a save, nothing is: that is a yes. */
export function confirmLeaving(settled?: AbortSignal) {
  const answer = confirm({
    title: 'Nicht gespeichert',
    text: 'Deine Änderungen sind noch nicht gespeichert – trotzdem verlassen?',
    confirmLabel: 'Trotzdem verlassen',
    cancelLabel: 'Hierbleiben',
    danger: true,
  })
  const asked = state.current
  settled?.addEventListener('abort', () => state.current === asked && void acceptConfirm())
  return answer
}

/** Asks before the device lets go of what is kept nowhere else. */
export const confirmDiscard = () =>
  confirm({
    title: 'Wirklich verwerfen?',
    text: 'Das ist nur noch hier aufgehoben und geht dann verloren.',
    confirmLabel: 'Verwerfen',
    cancelLabel: 'Behalten',
    danger: true,
  })

/** What tells of edits on the screen that nobody has saved. */
export const unsavedEdits = new Set<() => boolean>()

/** Asks before the user signs out or goes over to another space: no screen can stop that, and all of them go with it. */
export const confirmEndOfSession = async () =>
  ![...unsavedEdits].some((hasEdits) => hasEdits()) || confirmLeaving()

/** Signing out, going over to another space, or leaving the device to whoever signs in next. */
export type WayOut = 'logout' | 'switch' | 'handOver'

let askForWaiting: ((way: WayOut) => Promise<boolean>) | undefined

/** Hands in what asks whether papers may stay behind that only this device has. */
export const handInWaiting = (ask: typeof askForWaiting) => (askForWaiting = ask)

export const confirmWaiting = async (way: WayOut) => !askForWaiting || askForWaiting(way)

const confirmer = { confirm }

export const useConfirm = () => confirmer

export async function acceptConfirm() {
  const pending = state.current
  if (!pending || state.busy) return
  if (pending.request.action) {
    state.busy = true
    state.error = null
    try {
      await pending.request.action()
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      if (state.current !== pending) return
      state.busy = false
      state.error = errorMessage(failure)
      return
    }
    if (state.current !== pending) return
  }
  showNext(null)
  pending.settle(true)
}

export function cancelConfirm() {
  const pending = state.current
  if (!pending || state.busy) return
  showNext(null)
  pending.settle(false)
}

export function closeConfirm() {
  if (!state.busy) leaveUnanswered()
}

onSessionEnd(leaveUnanswered) // else its action would run as the next user
