import { KEPT_AT } from '@/platform/workerLists'

/** Network and rounding take some of it. */
const LEAST_MS = 60_000
export const CLOCKS_DIFFER_MS = 5 * 60_000

/** When this page began, by this device's clock: another time once that was put right, or the device has slept. */
const beganAt = () => Date.now() - performance.now()

let learnt = { aheadMs: 0, beganAt: NaN }
const isStillSo = () => Math.abs(beganAt() - learnt.beganAt) < LEAST_MS

/** Learns from an answer how far this device's clock is ahead. One that the browser had kept tells of too much. */
export function noteServerTime({ headers }: Response) {
  const answeredAt = Date.parse(headers.get('Date') ?? '')
  if (!answeredAt || headers.has(KEPT_AT)) return
  const aheadMs = Date.now() - answeredAt
  learnt = { aheadMs: isStillSo() ? Math.min(learnt.aheadMs, aheadMs) : aheadMs, beganAt: beganAt() }
}

/** What the server's clock showed at a moment of this device's, which may be hours off. */
export const byServerClock = (moment = Date.now()) =>
  isStillSo() && Math.abs(learnt.aheadMs) >= LEAST_MS ? moment - learnt.aheadMs : moment

/** From when on the server may have made what was sent then. */
export const madeSince = (sentAt = Date.now()) => byServerClock(sentAt) - CLOCKS_DIFFER_MS
