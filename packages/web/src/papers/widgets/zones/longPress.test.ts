/*
 * Presses a button inside an element with the long press directive, under fake timers, and checks
 * when the handler fires and which click or touchend is held back. Each test gets its own row and
 * sends pointer events that bubble up from the button.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, withDirectives } from 'vue'
import { vLongPress } from './longPress'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

function pressable() {
  const onLongPress = vi.fn()
  const onClick = vi.fn()
  // The directive sits on the outer div, so it must catch the click on its way down, before the
  // button's own handler.
  const row = mount(() => withDirectives(h('div', h('button', { onClick })), [[vLongPress, onLongPress]]))
  const button = row.get('button').element
  const send = (type: string, init: PointerEventInit = {}) =>
    button.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch', ...init }))
  return { row, button, send, onLongPress, onClick }
}

it('fires once and swallows only the click that follows', () => {
  const { button, send, onLongPress, onClick } = pressable()
  send('pointerdown')
  // A move of exactly 10 pixels is still within the slack; the 11 used further down are too many.
  send('pointermove', { clientX: 10 })
  vi.advanceTimersByTime(2000)
  send('pointerup')
  button.click()
  expect(onLongPress).toHaveBeenCalledOnce()
  expect(onClick).not.toHaveBeenCalled()
  // The first click has used up the swallowing, so this one gets through.
  button.click()
  expect(onClick).toHaveBeenCalledOnce()
})

it('sends no click to what has opened under the finger', () => {
  const { button, send, onClick } = pressable()
  const lift = () => button.dispatchEvent(new TouchEvent('touchend', { bubbles: true, cancelable: true }))
  send('pointerdown')
  vi.advanceTimersByTime(2000)
  send('pointerup')
  // dispatchEvent returns false when the default was prevented. That also ends the swallowing, so
  // the second touchend and the click pass.
  expect(lift()).toBe(false)
  expect(lift()).toBe(true)
  button.click()
  expect(onClick).toHaveBeenCalledOnce()
})

// The mouse row ends with an event the directive does not listen to, so its pointer type alone
// must prevent the firing.
it.each([
  ['a finger that scrolls', 'touch', 'pointermove'],
  ['a short tap', 'touch', 'pointerup'],
  ['a mouse', 'mouse', 'pointerover'],
])('does not fire for %s', (_case, pointerType, then) => {
  const { send, onLongPress } = pressable()
  send('pointerdown', { pointerType })
  send(then, { clientX: 11 })
  vi.advanceTimersByTime(2000)
  expect(onLongPress).not.toHaveBeenCalled()
})
