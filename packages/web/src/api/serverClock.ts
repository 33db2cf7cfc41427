import { KEPT_AT } from '@/platform/workerLists'

/** Network and rounding take some of it. */
const LEAST_MS = 60_000
export const CLOCKS_DIFFER_MS = 5 * 60_000

let aheadMs = Infinity

/** Learns from an answer how far this device's clock is ahead. One that the browser had kept tells of too much. */
export function noteServerTime({ headers }: Response) {
  const answeredAt = Date.parse(headers.get('Date') ?? '')
  if (answeredAt && !headers.has(KEPT_AT)) aheadMs = Math.min(aheadMs, Date.now() - answeredAt)
}

/** What the server's clock showed at a moment of this device's, which may be hours off. */
export const byServerClock = (moment = Date.now()) =>
  Number.isFinite(aheadMs) && Math.abs(aheadMs) >= LEAST_MS ? moment - aheadMs : moment

/** From when on the server may have made what was sent then. */
export const madeSince = (sentAt = Date.now()) => byServerClock(sentAt) - CLOCKS_DIFFER_MS
