/*
 * Replays the event orders of mouse and finger on the document: `isPressing` must be true at
 * `mousedown` and false after the timers, whether or not a click came.
 */
import { expect, it, vi } from 'vitest'
import { isPressing } from './pressing'

const MOUSE = ['pointerdown', 'mousedown', 'pointerup']
/**
 * With a finger nothing is held any more at `mousedown`, so the timer of `press` ends it.
 */
const FINGER = ['pointerdown', 'pointerup', 'mousedown']

it.each([
  ['the mouse', [...MOUSE, 'mouseup', 'click']],
  ['the mouse on a button that goes off meanwhile', MOUSE],
  ['a finger', [...FINGER, 'mouseup', 'click']],
  ['a finger on a button that goes off meanwhile', FINGER],
  ['the mouse that begins to drag', ['pointerdown', 'mousedown', 'pointercancel']],
])('knows the end of a press by %s', (_by, events) => {
  vi.useFakeTimers()
  for (const type of events) {
    document.dispatchEvent(new Event(type))
    if (type === 'mousedown') expect(isPressing.value).toBe(true)
  }
  vi.runAllTimers()
  expect(isPressing.value).toBe(false)
})
