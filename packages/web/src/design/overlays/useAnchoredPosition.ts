import {
  onScopeDispose,
  ref,
  shallowRef,
  toValue,
  watch,
  type CSSProperties,
  type MaybeRefOrGetter,
} from 'vue'
import { anchorRect, type AnchorTarget } from './anchor'
import { placeFloating, visibleViewport, type Placement } from './placeFloating'

export interface AnchoredPositionOptions {
  placement?: MaybeRefOrGetter<Placement | undefined>
  /** Absent means always open. */
  open?: MaybeRefOrGetter<boolean>
  offset?: MaybeRefOrGetter<number | undefined>
  /** Room kept free along the edges of the viewport. */
  padding?: MaybeRefOrGetter<number | undefined>
  /** At least as wide as the anchor. */
  matchWidth?: MaybeRefOrGetter<boolean | undefined>
}

/** The corner that a panel grows from lies at its anchor. */
const ORIGIN: Record<Placement, string> = {
  'bottom-start': 'left top',
  'bottom-end': 'right top',
  'top-start': 'left bottom',
  'top-end': 'right bottom',
  'right-start': 'left top',
  'right-end': 'left top',
  'left-start': 'right top',
  'left-end': 'right top',
}

/** Keeps a floating element beside its anchor, whatever scrolls or changes size, for as long as it is open. */
export function useAnchoredPosition(
  anchor: MaybeRefOrGetter<AnchorTarget | null | undefined>,
  floating: MaybeRefOrGetter<HTMLElement | null | undefined>,
  options: AnchoredPositionOptions = {},
) {
  const wanted = () => toValue(options.placement) ?? 'bottom-start'
  const isOpen = () => toValue(options.open) ?? true
  const style = shallowRef<CSSProperties>({ position: 'fixed', top: '0px', left: '0px' })
  const placement = ref<Placement>(wanted())

  function place(): boolean {
    const element = toValue(floating)
    const target = toValue(anchor)
    const rect = target && anchorRect(target)
    if (!element || !rect) return false
    const matchWidth = toValue(options.matchWidth)
    const size = {
      width: matchWidth ? Math.max(element.offsetWidth, rect.width) : element.offsetWidth,
      height: element.scrollHeight || element.offsetHeight,
    }
    const result = placeFloating(
      rect,
      size,
      visibleViewport(),
      wanted(),
      toValue(options.offset),
      toValue(options.padding),
    )
    placement.value = result.placement
    const next: CSSProperties = {
      position: 'fixed',
      top: `${result.top}px`,
      left: `${result.left}px`,
      maxHeight: `${result.maxHeight}px`,
      maxWidth: `${result.maxWidth}px`,
      minWidth: matchWidth ? `${Math.round(rect.width)}px` : undefined,
      transformOrigin: ORIGIN[result.placement],
    }
    if (!isSameStyle(next, style.value)) style.value = next
    return true
  }

  // Setting the width before the panel is drawn saves a second layout of its content.
  watch(isOpen, (opened) => {
    const target = toValue(anchor)
    const rect = opened && toValue(options.matchWidth) && target && anchorRect(target)
    if (rect) style.value = { ...style.value, minWidth: `${Math.round(rect.width)}px` }
  })

  let frame = 0
  function placeSoon() {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      place()
    })
  }

  let stopFollowing = () => {}
  function follow(element: HTMLElement) {
    const listening = new AbortController()
    const { signal } = listening
    window.addEventListener('scroll', placeSoon, { capture: true, passive: true, signal })
    window.addEventListener('resize', placeSoon, { signal })
    window.visualViewport?.addEventListener('resize', placeSoon, { signal })
    window.visualViewport?.addEventListener('scroll', placeSoon, { signal })
    const sizes = new ResizeObserver(placeSoon)
    sizes.observe(element)
    stopFollowing = () => {
      listening.abort()
      sizes.disconnect()
      cancelAnimationFrame(frame)
      frame = 0
    }
  }

  watch(
    () => [
      isOpen() ? toValue(floating) : null,
      toValue(anchor),
      wanted(),
      toValue(options.offset),
      toValue(options.matchWidth),
    ],
    ([element], before) => {
      if (element !== before?.[0]) {
        stopFollowing()
        stopFollowing = () => {}
        if (element) follow(element as HTMLElement)
      }
      if (element && !place()) placeSoon()
    },
    { immediate: true, flush: 'post' },
  )
  onScopeDispose(() => stopFollowing())

  return {
    style,
    /** The placement that was used. */
    placement,
    update: () => void place(),
  }
}

/** Most scroll and resize events leave the position as it is; those must not cause a render. */
const isSameStyle = (one: CSSProperties, other: CSSProperties) =>
  (Object.keys(one) as (keyof CSSProperties)[]).every((name) => one[name] === other[name])
