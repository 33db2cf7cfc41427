/*
 * Sets history positions by hand, as a mask is given back only at the entry where it was kept.
 */
import { expect, it } from 'vitest'
import { isMaskLeft, keepMaskPlace, takeMaskPlace } from './searchPlace'

it('opens the mask again for the way back from its own hit alone', () => {
  const place = { docType: 'rechnung', texts: { sender: 'Brandner' } } as const
  keepMaskPlace(place)
  history.pushState({ position: 1 }, '')
  expect([isMaskLeft(), takeMaskPlace()]).toEqual([false, null])
  // Position 0 again, as after going back.
  history.replaceState({ position: 0 }, '')
  expect(isMaskLeft()).toBe(true)
  expect(takeMaskPlace()).toMatchObject(place)
  expect(isMaskLeft()).toBe(false)
})
