import { readonly, shallowReactive } from 'vue'
import { errorMessage, isAbortError, isKnownFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { reportUnless } from '@/platform/failures'

export type ToastTone = 'info' | 'success' | 'error'

export interface ToastAction {
  label: string
  /** When it gives false, it has failed, and stays on offer. */
  onClick: () => unknown
}

export interface ToastOptions {
  /** Milliseconds until it goes by itself; 0 keeps it until it is pressed, or pushed out by others that stay. */
  duration?: number | null
  action?: ToastAction
  /** What its button would save is kept nowhere else, so a press on its words asks first. */
  isOnlyCopy?: boolean
  /** Called after the yes to that question. */
  onDiscard?: () => void
}

export type ToastRequest = string | (ToastOptions & { text: string; tone?: ToastTone })

export interface Toast {
  readonly id: number
  readonly text: string
  readonly tone: ToastTone
  readonly duration: number
  readonly action?: ToastAction
  readonly isOnlyCopy?: boolean
  readonly onDiscard?: () => void
}

const MOST_TOASTS = 3
const SHORT_MS = 3800
const LONG_MS = 6000 // to read an error, or to reach the button

const toasts = shallowReactive<Toast[]>([])
const timers = new Map<number, ReturnType<typeof setTimeout>>()
let lastId = 0

function show(request: ToastRequest): number {
  const {
    text,
    tone = 'info',
    action,
    duration,
    isOnlyCopy,
    onDiscard,
  } = typeof request === 'string' ? { text: request } : request
  const toast: Toast = {
    id: ++lastId,
    text,
    tone,
    action,
    isOnlyCopy,
    onDiscard,
    duration: duration ?? (tone === 'error' || action ? LONG_MS : SHORT_MS),
  }
  toasts.push(toast)
  makeRoom(toast)
  startTime(toast)
  return toast.id
}

/** While the app is hidden, nobody reads: the whole time runs once it is back in view. */
function startTime({ id, duration }: Toast) {
  clearTimeout(timers.get(id))
  if (duration > 0 && !document.hidden)
    timers.set(
      id,
      setTimeout(() => dismiss(id), duration),
    )
}
document.addEventListener('visibilitychange', () => toasts.forEach(startTime))

const weightOf = ({ duration, action, isOnlyCopy }: Toast) =>
  isOnlyCopy ? 3 : duration === 0 ? 2 : action ? 1 : 0

/**
 * Nothing gives way to what weighs less: the only copy of a photo or recording to a hint that stays, that to a way back,
 * and a way back to a passing word.
 */
function makeRoom(latest: Toast) {
  while (toasts.length > MOST_TOASTS) {
    const others = toasts.filter((toast) => toast !== latest)
    const least = others.reduce((one, other) => (weightOf(other) < weightOf(one) ? other : one))
    if (weightOf(least) > weightOf(latest)) return
    dismiss(least.id)
  }
}

function dismiss(id: number) {
  clearTimeout(timers.get(id))
  timers.delete(id)
  const index = toasts.findIndex((toast) => toast.id === id)
  if (index >= 0) toasts.splice(index, 1)
}

// They name the former user's records, and their buttons would act as the next user.
onSessionEnd(() => [...toasts].forEach(({ id }) => dismiss(id)))

const showAs = (tone: ToastTone) => (text: string, options?: ToastOptions) => show({ ...options, text, tone })

const toastList = {
  /** Oldest first. */
  toasts: readonly(toasts),
  show,
  dismiss,
  info: showAs('info'),
  success: showAs('success'),
  error: showAs('error'),
}

/** The one list of short messages; it outlives the screen that raised them. */
export const useToast = () => toastList

/**
 * Tells the user about a failure. An aborted request is none, and a bug goes to the app's error handler as well.
 * Several calls that fail for one reason say it once.
 */
export function toastError(failure: unknown) {
  if (isAbortError(failure)) return
  const message = errorMessage(failure)
  const said = toasts.find(({ text, tone, action }) => text === message && tone === 'error' && !action)
  if (said) dismiss(said.id)
  toastList.error(message)
  reportUnless(failure, isKnownFailure)
}
