/*
 * Walks through the labels from now back to another year, at a fixed 10:30.
 */
import { expect, it } from 'vitest'
import { conversationTimeLabel } from './conversationTime'

// 10:29:30 is exactly half a minute ago, the last moment before "vor 1 Min.".
it.each([
  ['2026-03-12T11:00', 'gerade eben'],
  ['2026-03-12T10:29:30', 'gerade eben'],
  ['2026-03-12T10:25', 'vor 5 Min.'],
  ['2026-03-12T09:05', 'heute 09:05'],
  ['2026-03-11T23:50', 'gestern'],
  ['2026-03-05T08:00', '5.3.'],
  ['2024-03-05T08:00', '5.3.2024'],
  ['bald', ''],
])('says of %s “%s”', (time, label) => {
  expect(conversationTimeLabel(time, new Date('2026-03-12T10:30'))).toBe(label)
})
