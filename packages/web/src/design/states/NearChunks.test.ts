/*
 * Drives a list drawn in chunks without a real layout. A stubbed `IntersectionObserver` hands its
 * callback to `report`; the tests feed it made-up boxes, let a frame pass where something is to be
 * drawn, and read the text that is left.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h, nextTick } from 'vue'
import NearChunks from './NearChunks.vue'

let report: (entries: object[]) => void

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(callback: typeof report) {
        // `watchNearScreen` makes one observer and keeps it, so the callback caught at the first
        // mount serves the later tests too; `report` must not be cleared between them.
        report = callback
      }
      observe() {}
      unobserve() {}
    },
  )
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
enableAutoUnmount(afterEach)

/** Twelve items, two in a chunk, the first of which is drawn at once. */
async function mountList() {
  const list = mount(
    () =>
      h(
        'main',
        h(
          NearChunks,
          { items: [...'abcdefghijkl'], itemKey: String, chunkSize: 2, eager: 2 },
          { default: ({ item }: { item: unknown }) => h('button', String(item)) },
        ),
      ),
    { attachTo: document.body },
  )
  await nextTick()
  const parts = () => [...list.element.children] as HTMLElement[]
  const seen = (target: HTMLElement, isIntersecting: boolean, top = 0, height = 80) => ({
    target,
    isIntersecting,
    boundingClientRect: { top, bottom: top + height, height },
  })
  async function passFrame() {
    vi.advanceTimersToNextFrame()
    await nextTick()
  }
  return { list, parts, seen, passFrame }
}

it('draws one chunk in a frame, from the middle of the screen on, and keeps the room of the rest', async () => {
  const { list, parts, seen, passFrame } = await mountList()
  expect([list.text(), parts().length]).toEqual(['ab', 2])

  // Scrolled to the middle of what is not drawn: five chunks, of which the third stands in the middle of the window.
  report([seen(parts()[0]!, false), seen(parts()[1]!, true, window.innerHeight / 2 - 500, 1000)])
  await passFrame()
  expect(list.text()).toBe('gh')
  // The gap above holds the measured 80px of 'ab' and the four unmeasured items 'cdef'; the gap
  // below has only the four of 'ijkl'.
  expect(parts().map((part) => part.style.height)).toEqual([
    expect.stringContaining('80px + 4 /'),
    '',
    expect.stringContaining('0px + 4 /'),
  ])

  // The upper gap ends at -820, so it is 820 pixels away; the lower one begins at the window's
  // edge, at distance 0, and gets this frame.
  report([seen(parts()[0]!, true, -900), seen(parts()[2]!, true, window.innerHeight)])
  await passFrame()
  expect(list.text()).toBe('ghij')
})

it('keeps what holds the focus, however far away', async () => {
  const { list, parts, seen } = await mountList()
  list.get('button').element.focus()
  // No frame needs to pass here: leaving is handled at once, only drawing waits.
  report([seen(parts()[0]!, false)])
  await nextTick()
  expect(list.text()).toBe('ab')
})

it('puts the whole list onto paper', async () => {
  const { list } = await mountList()
  window.dispatchEvent(new Event('beforeprint'))
  await nextTick()
  expect(list.text()).toBe('abcdefghijkl')

  window.dispatchEvent(new Event('afterprint'))
  await nextTick()
  expect(list.text()).toBe('ab')
})
