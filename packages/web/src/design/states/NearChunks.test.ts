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

async function mountList() {
  const list = mount(
    () =>
      h(
        'main',
        h(
          NearChunks,
          { items: [...'abcdefgh'], itemKey: String, chunkSize: 2, eager: 2 },
          { default: ({ item }: { item: unknown }) => h('button', String(item)) },
        ),
      ),
    { attachTo: document.body },
  )
  await nextTick()
  const chunk = (index: number) => list.get<HTMLElement>(`[data-chunk="${index}"]`).element
  const seen = (index: number, isIntersecting: boolean, top = 0) => ({
    target: chunk(index),
    isIntersecting,
    boundingClientRect: { top, bottom: top + 80, height: 80 },
  })
  return { list, chunk, seen }
}

it('draws one chunk in a frame, the nearest first, and keeps the room of those that have left', async () => {
  const { list, chunk, seen } = await mountList()
  expect(list.text()).toBe('ab')

  report([seen(0, false), seen(2, true, -900), seen(3, true)])
  vi.advanceTimersToNextFrame()
  await nextTick()
  expect([list.text(), chunk(0).style.height]).toEqual(['gh', '80px'])

  vi.advanceTimersToNextFrame()
  await nextTick()
  expect(list.text()).toBe('efgh')
})

it('keeps what holds the focus, however far away', async () => {
  const { list, seen } = await mountList()
  list.get('button').element.focus()
  report([seen(0, false)])
  await nextTick()
  expect(list.text()).toBe('ab')
})
