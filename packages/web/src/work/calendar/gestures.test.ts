/*
 * Plays touch sequences against `useLongPress` and strokes against `sideSwipe`, with fake timers
 * standing in for the finger's time on the glass. A case of the first table is a string of step
 * names, each looked up in `acts` and run in order, while `seen` gathers which handlers answered.
 * The swipe cases call `begin`, let the clock run and call `end`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { sideSwipe, useLongPress } from './gestures'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it.each([
  ['down up click', true, ['press']],
  ['down wait up click', true, ['hold']],
  ['down wait menu', true, ['hold']],
  ['down menu wait', true, ['hold']],
  ['down move wait up click', true, ['press']],
  ['down wait up key click', true, ['hold', 'press']],
  ['down wait menu up click', false, ['press']],
  ['down up lift', true, ['click on what lies there']],
  ['down wait up lift', true, ['hold']],
])('reads "%s" (may create: %s) as %j', (steps, canHold, expected) => {
  const seen: string[] = []
  const handlers = { press: () => seen.push('press'), hold: () => seen.push('hold'), canHold: () => canHold }
  // `useLongPress` registers an `onScopeDispose`, which needs an active scope; outside a component
  // this one provides it.
  const on = effectScope().run(() => useLongPress(handlers))!('2026-03-03')
  const finger = (clientX: number) => ({ pointerType: 'touch', clientX, clientY: 0 }) as PointerEvent
  const acts: Record<string, () => unknown> = {
    down: () => on.pointerdown(finger(0)),
    move: () => on.pointermove(finger(11)),
    wait: () => vi.advanceTimersByTime(500),
    menu: () => on.contextmenu(new MouseEvent('contextmenu')),
    up: on.pointerup,
    key: on.keydown,
    click: on.click,
    lift() {
      // Without `cancelable`, `preventDefault` would have no effect and each lift would count as a
      // click.
      const end = new TouchEvent('touchend', { cancelable: true })
      on.touchend(end)
      if (!end.defaultPrevented) seen.push('click on what lies there')
    },
  }
  for (const step of steps.split(' ')) acts[step]!()
  expect(seen).toEqual(expected)
})

// The limits themselves don't count: exactly 60 px or 700 ms gives no step. 80 px across with 60
// px down fails too, since 1.5 × 60 asks for more than 90.
it.each([
  [-61, 30, 600, [1]],
  [61, 0, 100, [-1]],
  [60, 0, 100, []],
  [80, 60, 100, []],
  [200, 0, 700, []],
])('steps for a stroke of %i by %i px in %i ms: %j', (clientX, clientY, ms, expected) => {
  const steps: number[] = []
  const swipe = sideSwipe((direction) => steps.push(direction))
  swipe.begin({ touches: [{ clientX: 0, clientY: 0 }] } as unknown as TouchEvent)
  vi.advanceTimersByTime(ms)
  swipe.end({ changedTouches: [{ clientX, clientY }] } as unknown as TouchEvent)
  expect(steps).toEqual(expected)
})
