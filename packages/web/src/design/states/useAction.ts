import { computed, getCurrentScope, onScopeDispose, shallowReactive, shallowRef, watch } from 'vue'
import { toastError } from '@/stores/toasts'

/** Does what the user asked for. False when it failed, which a toast has told. */
export async function attempt(work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work()
    return true
  } catch (failure) {
    toastError(failure)
    return false
  }
}

/** `isShown` tells, after a wait, whether the record for which the work began is still on the screen. */
type Work = (isShown: () => boolean) => Promise<unknown>

/**
 * What the buttons of one record do: each key once at a time, a failure as a toast. What was begun for a former record
 * goes on, but keeps none of this one's buttons busy. A run gives false when it failed, or was under way already.
 */
export function useActions<Key extends string = string>(recordId?: () => unknown) {
  const noKeys = () => shallowReactive(new Set<Key>())
  const running = shallowRef(noKeys())
  const leave = () => (running.value = noKeys())
  if (recordId) watch(recordId, leave, { flush: 'sync' })
  if (getCurrentScope()) onScopeDispose(leave)

  async function run(key: Key, work: Work): Promise<boolean> {
    const keys = running.value
    if (keys.has(key)) return false
    keys.add(key)
    const isDone = await attempt(() => work(() => running.value === keys))
    keys.delete(key)
    return isDone
  }

  return {
    run,
    isRunning: (key: Key) => running.value.has(key),
    busy: computed(() => running.value.size > 0),
  }
}

/** What a button does: one run at a time, `busy` while it lasts, and a toast when it fails. */
export function useAction<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>) {
  const { busy, run } = useActions()
  return { busy, run: (...args: Args) => run('', () => work(...args)) }
}
