import { computed, nextTick, onBeforeUnmount, onMounted, reactive, shallowRef, type Ref } from 'vue'
import { scrollerOf } from '../scrollerOf'
import type { OptionGroup, SelectOption } from './selectOption'

const WHOLE_LIST = 100 // lists up to this length are drawn whole
const SPARE_PX = 36 // drawn beyond the visible rows, ahead of scrolling

/**
 * Heights in pixels until they are measured; a few more rows than fit the list; and how many must follow a row that
 * is scrolled into view. With fewer the list would be drawn a second time as it opens.
 */
const FIRST_GUESS = {
  md: { row: 36, noted: 50, heading: 30, fitting: 10, following: 2 },
  lg: { row: 48, noted: 54, heading: 31, fitting: 17, following: 4 },
}

interface DrawnGroup {
  heading?: string
  /** False once the heading has been scrolled past. */
  hasHeading: boolean
  start: number
  options: SelectOption[]
}

export interface DrawnRows {
  /** Pixels kept free for the rows above and below. */
  before: number
  after: number
  groups: DrawnGroup[]
}

/**
 * Draws only the rows of a long list that can be seen, and keeps the room of the others free. Rows of a kind are
 * of one height then: with a second line, without one, and headings.
 */
export function useRowWindow(
  list: Readonly<Ref<HTMLElement | null>>,
  groups: () => readonly OptionGroup[],
  firstSeen: number,
  rowSize: 'md' | 'lg',
) {
  const { fitting, following, ...guess } = FIRST_GUESS[rowSize]
  const height = reactive(guess)
  const count = computed(() => groups().reduce((sum, group) => sum + group.options.length, 0))
  const isWhole = computed(() => count.value <= WHOLE_LIST)

  const layout = computed(() => {
    const tops: number[] = []
    let top = 0
    if (isWhole.value) return { tops, end: top }
    const { row, noted, heading: head } = height // read once, not for every option
    for (const { heading, options } of groups()) {
      if (heading) top += head
      for (const option of options) {
        tops.push(top)
        top += option.description ? noted : row
      }
    }
    return { tops, end: top }
  })

  /** The drawn options: from the first to before the last. */
  const range = shallowRef({ from: 0, to: 0 })
  /** Draws an option that comes into view at the lower edge, as it does when the list opens. */
  const showUpTo = (index: number) => {
    const from = Math.max(0, index - fitting)
    range.value = { from, to: Math.max(index + 1 + following, from + fitting) }
  }
  showUpTo(Math.max(0, firstSeen))

  const drawn = computed((): DrawnRows => {
    if (isWhole.value) {
      return {
        before: 0,
        after: 0,
        groups: groups().map((group) => ({ ...group, hasHeading: !!group.heading })),
      }
    }
    const { tops, end } = layout.value
    const to = Math.min(range.value.to, tops.length)
    const from = Math.min(range.value.from, Math.max(0, to - fitting))
    const parts: DrawnGroup[] = []
    for (const { heading, options, start } of groups()) {
      const first = Math.max(from, start)
      const last = Math.min(to, start + options.length)
      if (first >= last) continue
      const hasHeading = !!heading && first === start
      parts.push({ heading, hasHeading, start: first, options: options.slice(first - start, last - start) })
    }
    return {
      before: (tops[from] ?? 0) - (parts[0]?.hasHeading ? height.heading : 0),
      after: to < tops.length ? end - tops[to]! : 0,
      groups: parts,
    }
  })

  function measure() {
    if (isWhole.value) return
    for (const kind of ['row', 'noted', 'heading'] as const) {
      const size = list.value?.querySelector<HTMLElement>(`[data-kind="${kind}"]`)?.offsetHeight
      if (size) height[kind] = size
    }
  }

  /** Draws the rows that the user has scrolled to. */
  function follow() {
    if (!list.value || isWhole.value) return
    const scroller = scrollerOf(list.value)
    // Measured against each other, because a sheet that is still sliding in shifts both.
    const scrolled =
      scroller === list.value ? scroller.scrollTop : topOf(scroller) - list.value.getBoundingClientRect().top
    const seenFrom = scrolled - SPARE_PX
    const seenTo = scrolled + scroller.clientHeight + SPARE_PX
    const { tops } = layout.value
    const from = Math.max(0, firstBelow(tops, seenFrom) - 1)
    const to = firstBelow(tops, seenTo)
    const isDrawn = from >= range.value.from && to <= range.value.to
    if (!isDrawn) range.value = { from: Math.max(0, from - fitting), to: to + fitting }
  }

  /** Scrolls as little as needed to show an option; the page moves along only when asked. */
  async function reveal(index: number, withPage: boolean) {
    measure()
    const findRow = () => list.value?.querySelector<HTMLElement>(`[data-index="${index}"]`)
    if (!findRow()) showUpTo(index)
    await nextTick()
    const row = findRow()
    if (!row || !list.value) return
    if (withPage || getComputedStyle(list.value).overflowY === 'visible')
      row.scrollIntoView({ block: 'nearest' })
    else scrollWithin(list.value, row)
    follow()
  }

  onMounted(() => {
    window.addEventListener('scroll', follow, { capture: true, passive: true })
    window.addEventListener('resize', follow)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('scroll', follow, { capture: true })
    window.removeEventListener('resize', follow)
  })

  return { drawn, isWhole, count, showUpTo, reveal }
}

/** The first row that begins below a height. */
function firstBelow(tops: readonly number[], height: number): number {
  let from = 0
  let to = tops.length
  while (from < to) {
    const middle = (from + to) >> 1
    if (tops[middle]! > height) to = middle
    else from = middle + 1
  }
  return from
}

const topOf = (scroller: Element) =>
  scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top

/** By offsets: the rectangles of a panel that is just opening are still smaller than they will be. */
function scrollWithin(list: HTMLElement, row: HTMLElement) {
  const padding = Number.parseFloat(getComputedStyle(list).scrollPaddingTop) || 0
  const top = row.offsetTop - padding
  const bottom = row.offsetTop + row.offsetHeight + padding
  if (top < list.scrollTop) list.scrollTop = top
  else if (bottom > list.scrollTop + list.clientHeight) list.scrollTop = bottom - list.clientHeight
}
