import { isKnownFailure } from '@/api/errors'
import { atMost } from '@/platform/atMost'
import { reportUnless } from '@/platform/failures'

const LONGEST_WAIT_MS = 3000

type Hook = () => unknown

/** Each with whether it is also for a change to another space, which ends the session, too. */
const hooks = new Map<Hook, boolean>()
let isRunning = false

/** Registers what must still be done while the session holds. The function given back takes it out again. */
export function addBeforeLogout(hook: Hook, { alsoBeforeSwitch = false } = {}): () => void {
  hooks.set(hook, alsoBeforeSwitch)
  return () => void hooks.delete(hook)
}

async function runHook(hook: Hook) {
  try {
    await hook()
  } catch (error) {
    reportUnless(error, isKnownFailure)
  }
}

/** Waits for all hooks, but never long: a failing or hanging one keeps nobody signed in. */
export async function runBeforeLogout({ isSwitch = false } = {}): Promise<void> {
  const meant = [...hooks].flatMap(([hook, alsoBeforeSwitch]) => (!isSwitch || alsoBeforeSwitch ? hook : []))
  if (isRunning || meant.length === 0) return
  isRunning = true
  await atMost(LONGEST_WAIT_MS, Promise.all(meant.map(runHook)))
  isRunning = false
}
