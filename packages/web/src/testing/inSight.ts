import { vi } from 'vitest'

/** Lets every element count as seen at once. To be called before anything is mounted. */
export const putAllInSight = () =>
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly seen: (entries: object[]) => void) {}
      observe = (target: Element) => this.seen([{ target, isIntersecting: true }])
      unobserve = () => undefined
    },
  )
