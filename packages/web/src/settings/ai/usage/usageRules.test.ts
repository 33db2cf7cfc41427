/*
 * Checks the monthly sentence at its turning points (no request, one, some local, all local) and
 * the geometry of the bars. Expected texts are the full German sentences.
 */
import { expect, it } from 'vitest'
import { shortUsageText, usageBars } from './usageRules'

it.each([
  [0, 0, 'Diesen Monat hast Du die KI noch nicht gebraucht.'],
  [1, 0, 'Diesen Monat hat die KI eine Anfrage für Dich erledigt.'],
  [1200, 7, 'Diesen Monat hat die KI 1.200 Anfragen für Dich erledigt – 7 davon lokal und kostenlos.'],
  [5, 5, 'Diesen Monat hat die KI 5 Anfragen für Dich erledigt – alle davon lokal und kostenlos.'],
])('sums up %d requests, %d of them local', (calls, localCalls, text) =>
  expect(shortUsageText({ calls, localCalls })).toBe(text),
)

it('draws tiny values next to large ones, nothing for nothing, and tighter the more days there are', () => {
  // 1 of 10,000 would be 0.0116 high and is raised to 2; the largest value gets the full 116.
  expect(usageBars([0, 1, 10_000]).map(({ height }) => height)).toEqual([0, 2, 116])
  expect(usageBars([0, 0]).map(({ height }) => height)).toEqual([0, 0])
  const gapOf = (count: number) => {
    const [first, second] = usageBars(Array.from({ length: count }, () => 1))
    // The space between two bars, rounded because the widths are fractions.
    return Math.round((second!.x - first!.x - first!.width) * 100) / 100
  }
  expect([20, 21, 60, 61].map(gapOf)).toEqual([4, 2, 2, 0.5])
})
