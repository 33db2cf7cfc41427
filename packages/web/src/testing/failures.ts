import { onTestFinished } from 'vitest'
import { transportError } from '@/api/exchange'
import { setFaultHandler } from '@/platform/failures'

/** How a call fails without network. A plain `Error` in its place would count as a bug of ours. */
export const noNetwork = () => transportError(false)

/** Collects what reaches the app's error handler during this test. */
export function collectFaults(): unknown[] {
  const faults: unknown[] = []
  setFaultHandler((fault) => faults.push(fault))
  onTestFinished(() => setFaultHandler((fault) => console.error(fault)))
  return faults
}
