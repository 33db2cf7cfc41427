/*
 * Checks that 'ausgang' in the address falls back to 'offen' without write access, while 'woche'
 * needs none.
 */
import { expect, it } from 'vitest'
import { bookViewsFor, readBookQuery } from './bookViews'

it.each([
  [true, 'ausgang', 'ausgang'],
  [false, 'ausgang', 'offen'],
  [false, 'woche', 'woche'],
])('opens the control of the whole office only to those who work there', (canWrite, ansicht, view) => {
  expect(readBookQuery({ ansicht }, bookViewsFor(canWrite)).view).toBe(view)
})
