import { isKnownFailure } from '@/api/errors'
import { reportUnless } from '@/platform/failures'

const LONGEST_WAIT_MS = 3000

type Hook = () => unknown

const hooks = new Set<Hook>()
let isRunning = false

/** Registers what must still be done while the session holds. The function given back takes it out again. */
export function addBeforeLogout(hook: Hook): () => void {
  hooks.add(hook)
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
export async function runBeforeLogout(): Promise<void> {
  if (isRunning || hooks.size === 0) return
  isRunning = true
  let timer: ReturnType<typeof setTimeout> | undefined
  const enough = new Promise((resolve) => {
    timer = setTimeout(resolve, LONGEST_WAIT_MS)
  })
  await Promise.race([Promise.all([...hooks].map(runHook)), enough])
  clearTimeout(timer)
  isRunning = false
}
