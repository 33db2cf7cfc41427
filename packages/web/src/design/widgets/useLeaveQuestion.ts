import { onScopeDispose } from 'vue'
import { useRouter, type RouteLocationNormalized, type Router } from 'vue-router'
import { onSessionEnd } from '@/api/session'
import { collectEdits, useEdit } from '@/platform/edits'
import { confirmLeaving, unsavedEdits } from '@/stores/confirm'

type Leaves = (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean

/** Ways that the user wants to go in spite of their edits: several forms may lie on a screen, and one question is enough. */
const wanted = new WeakSet<RouteLocationNormalized>()

async function confirmWay(to: RouteLocationNormalized, settled: AbortSignal) {
  if (!wanted.has(to) && (await confirmLeaving(settled))) wanted.add(to)
  return wanted.has(to)
}

/**
 * Asks before edits are lost, whether the user goes to another screen or closes the tab. `leaves` is for edits that end
 * with less than their screen.
 */
export function useLeaveQuestion(hasEdits: () => boolean, leaves?: Leaves) {
  onScopeDispose(askBeforeLeaving(useRouter(), hasEdits, leaves))
}

/**
 * The same for a form with a button of its own, on a page or in a sheet, which then asks before it closes: its inputs say
 * what the user has changed. Gives what to call once it is saved, when something may still stand in it.
 */
export function guardForm() {
  const { hasEdits, forgetEdits } = collectEdits()
  useEdit(hasEdits)()
  useLeaveQuestion(hasEdits)
  return forgetEdits
}

/** The same for edits that come and go within one component. Gives what ends it. */
export function askBeforeLeaving(
  router: Router,
  hasEdits: () => boolean,
  leaves: Leaves = (to, from) => to.path !== from.path,
) {
  const listening = new AbortController()
  const { signal } = listening
  const stop = () => listening.abort()

  const releaseRouter = router.beforeEach(
    (to, from) => !leaves(to, from) || !hasEdits() || confirmWay(to, signal),
  )
  signal.addEventListener('abort', releaseRouter)
  window.addEventListener('beforeunload', (event) => hasEdits() && event.preventDefault(), { signal })

  unsavedEdits.add(hasEdits)
  signal.addEventListener('abort', () => unsavedEdits.delete(hasEdits))

  signal.addEventListener('abort', onSessionEnd(stop)) // who signs out was asked before
  return stop
}
