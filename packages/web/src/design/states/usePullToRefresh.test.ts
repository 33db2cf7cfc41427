/*
 * Drives the pull gesture with made-up touch events on a small mounted screen and reads the state
 * that the composable returns. `refresh` stays pending until a test calls `finish`, which makes
 * the time in between observable. Each test gets a fresh screen, and unmounting it takes the
 * listeners off `window`; otherwise earlier screens would answer the same touches.
 */
import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { noNetwork } from '@/testing/failures'
import { usePullToRefresh } from './usePullToRefresh'

let pulled: ReturnType<typeof usePullToRefresh>
let finish: (failure?: Error) => void
let screen: VueWrapper
const refresh = vi.fn(
  () => new Promise<void>((done, fail) => (finish = (failure) => (failure ? fail(failure) : done()))),
)

beforeEach(() => {
  const Screen = defineComponent({
    setup: () => void (pulled = usePullToRefresh(refresh)),
    template: `<div id="main"><ul><li>Rechnung</li></ul><div aria-modal="true"><p>Dialog</p></div></div>`,
  })
  screen = mount(Screen, { attachTo: document.body })
})
afterEach(() => {
  screen.unmount()
  refresh.mockClear()
})

/**
 * A plain event with `touches` added is enough, as the composable reads just that and the target.
 * It must bubble, since the listeners sit on `window`.
 */
function touch(type: string, ys: number[], selector = 'li') {
  const event = Object.assign(new Event(type, { bubbles: true }), {
    touches: ys.map((clientY) => ({ clientY })),
  })
  document.querySelector(selector)!.dispatchEvent(event)
}

// Half of 150 is 75, above the threshold of 72; half of 300 would be 150 and is capped at 120.
it.each([
  [100, 50, false],
  [150, 75, true],
  [300, 120, true],
  [-10, 0, false],
])('follows a finger moved by %i px at half its way', (distance, pull, ready) => {
  touch('touchstart', [20])
  touch('touchmove', [20 + distance])
  expect([pulled.pull.value, pulled.ready.value]).toEqual([pull, ready])
})

it('refreshes once, and ends when that fails', async () => {
  touch('touchstart', [0])
  touch('touchmove', [150])
  touch('touchend', [])
  expect(pulled.refreshing.value).toBe(true)
  // While it refreshes, the page rests at 72 * 0.8 = 57.6 pixels.
  expect(pulled.pull.value).toBeCloseTo(57.6)

  // A whole second pull during the refresh is ignored from its start, so its move and end find no
  // starting point.
  touch('touchstart', [0])
  touch('touchmove', [150])
  touch('touchend', [])
  expect(refresh).toHaveBeenCalledOnce()

  finish(noNetwork())
  await vi.waitFor(() => expect(pulled.refreshing.value).toBe(false))
  expect(pulled.pull.value).toBe(0)
})

it.each([
  ['two fingers', () => touch('touchstart', [0, 10])],
  ['a scrolled page', () => ((document.querySelector('#main')!.scrollTop = 1), touch('touchstart', [0]))],
  [
    'a list that can scroll up',
    () => ((document.querySelector('ul')!.scrollTop = 1), touch('touchstart', [0])),
  ],
  ['a dialog', () => touch('touchstart', [0], 'p')],
])('leaves %s alone', async (_case, start) => {
  start()
  touch('touchmove', [200])
  touch('touchend', [])
  await nextTick()
  expect(pulled.pull.value).toBe(0)
  expect(refresh).not.toHaveBeenCalled()
})

it('lets go when a second finger comes down', () => {
  touch('touchstart', [0])
  touch('touchmove', [200])
  // The second finger resets the pull and sets no new start, so the end that follows does nothing
  // although 200 px had been enough.
  touch('touchstart', [200, 300])
  expect([pulled.pull.value, pulled.dragging.value]).toEqual([0, false])
  touch('touchend', [])
  expect(refresh).not.toHaveBeenCalled()
})

it('stops listening with its screen', () => {
  screen.unmount()
  touch('touchstart', [0], 'body')
  touch('touchmove', [100], 'body')
  expect(pulled.pull.value).toBe(0)
  // Gives `afterEach` a mounted screen to take down, as this test has already unmounted its own.
  screen = mount({ template: '<i />' })
})
