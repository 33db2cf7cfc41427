import { onScopeDispose, watch } from 'vue'
import { onSessionEnd, watchSession } from '@/api/session'
import { debounce } from '@/platform/debounce'
import { bringBackEdits } from '@/platform/edits'
import { keptByPlace } from './keptDrafts'

/** What stands in forms and is not saved yet, by form and record. */
const unfinished = keptByPlace<unknown>('vandrel-unfinished')

/** For a place that shows also while its form is closed what is left there. */
export const unfinishedAt = unfinished.get
export const restoreUnfinished = unfinished.restore

/** What was sent from forms that closed at once, and has no answer yet. */
const sent = new Map<string, unknown>()
onSessionEnd(() => sent.clear())

function keep(place: string, entered: unknown) {
  const left = entered || sent.get(place)
  if (left) unfinished.put(place, left)
  else unfinished.forget(place)
}

/** For what has no use there any more, unless it is still on its way. */
export const forgetUnfinished = (place: string) => keep(place, null)

/**
 * For a form that closes as it is sent: what stood in it outlasts the page, too. Gives what is to be called in the end,
 * with whether there was an answer.
 */
export function keepSent(place: string, entered: unknown) {
  sent.set(place, entered)
  keep(place, entered)
  return (isAnswered: boolean) => {
    if (sent.get(place) === entered) sent.delete(place)
    if (isAnswered && unfinished.get(place) === entered) unfinished.forget(place)
  }
}

/** The photos beside a text are written with it: with each key press, that would be gigabytes. */
const KEEP_AFTER_MS = 400

interface UnfinishedForm<Entered> {
  /** Names the form and its record; null while it is closed. */
  place: () => string | null
  /** Closed or left, it isn't given up: opened again, also after others, it still holds what was entered. */
  keepsDraft?: boolean
  /** What would be gone with the page; null when nothing would. */
  entered: () => Entered | null
  restore: (entered: Entered) => void
}

/**
 * What stands in a form outlasts the page, until it is saved or the user gives it up. Gives what writes it down at once,
 * for a page that may be closed while it is sent, and for a form that was left before its answer came.
 */
export function useUnfinished<Entered>({
  place,
  keepsDraft = false,
  entered,
  restore,
}: UnfinishedForm<Entered>) {
  let shown: string | null = null
  let isSameSession = watchSession()
  const keepNow = () => void (shown && keep(shown, entered()))
  const keepSoon = debounce(keepNow, KEEP_AFTER_MS)
  /** What is left there, if anything, waits for the next opening. */
  function leave() {
    keepSoon.cancel()
    if (shown) keep(shown, keepsDraft && isSameSession() ? entered() : null)
  }

  watch(
    place,
    async (opened, _former, onCleanup) => {
      let isOpen = true
      onCleanup(() => (isOpen = false))
      leave()
      shown = opened
      isSameSession = watchSession()
      if (!opened) return
      keep(opened, entered() || unfinished.get(opened))
      await unfinished.restore()
      const left = unfinished.get(opened) as Entered | null
      if (isOpen && !entered() && left) await bringBackEdits(() => restore(left))
    },
    { immediate: true },
  )
  onSessionEnd(keepSoon.cancel) // the next user must not find it
  watch(
    [place, entered],
    ([at, now], [formerly, before]) => {
      if (at !== formerly) return // the form has gone over to another record: that one's own draft comes back
      if (!now && !before) return // and here it is still on its way
      keepSoon()
      // The beginning at once, so that nothing older takes its place, and the end, so that it doesn't come back.
      if (shown && !(now && before)) keep(shown, now)
    },
    { deep: true }, // a form may be one object whose fields change
  )
  onScopeDispose(() => {
    leave()
    if (keepsDraft) queueMicrotask(leave) // a date still being typed is read only as its field goes, which is later
  })
  return keepNow
}
