import { readonly, ref, watch, type Ref } from 'vue'
import { preferredScrollBehavior } from '@/stores/device/appearance'
import { useChatStore } from '@/stores/chat'

const NEAR_END_PX = 120

type Element = Readonly<Ref<HTMLElement | null>>

/** Keeps the end of the thread in view while it grows, unless the user has scrolled up to read. */
export function useThreadScroll(scroller: Element, content: Element) {
  const chat = useChatStore()
  const isAtBottom = ref(true)
  let formerTop = 0
  /** What the user unfolds in the thread stays where it is. */
  let isHandled = false

  const isNearEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
    scrollHeight - scrollTop - clientHeight < NEAR_END_PX

  function scrollToEnd(behavior = preferredScrollBehavior()) {
    isAtBottom.value = true
    isHandled = false
    const area = scroller.value
    // The start screen is read from its top.
    area?.scrollTo({ top: chat.hasMessages ? area.scrollHeight : 0, behavior })
  }

  function measure(area: HTMLElement) {
    // On its way down a smooth scroll may lag behind a fast answer; only a move upwards lets go of the end.
    if (isNearEnd(area) || !chat.hasMessages) isAtBottom.value = true
    else if (area.scrollTop < formerTop) isAtBottom.value = false
    formerTop = area.scrollTop
  }

  // By size, not by token: nothing is laid out twice, and cards that load late or a growing composer count as well.
  function onResize(area: HTMLElement) {
    if (!chat.hasMessages) return
    if (isAtBottom.value && chat.busy) scrollToEnd()
    else if (isAtBottom.value && !isHandled) scrollToEnd('instant')
    else isAtBottom.value = isNearEnd(area)
  }

  watch([scroller, content], ([area, inside], _former, onCleanup) => {
    if (!area || !inside) return
    const listening = new AbortController()
    const options = { passive: true, signal: listening.signal }
    area.addEventListener('scroll', () => measure(area), options)
    area.addEventListener('click', () => (isHandled = true), options)
    const observer = new ResizeObserver(() => onResize(area))
    observer.observe(area)
    observer.observe(inside)
    onCleanup(() => {
      listening.abort()
      observer.disconnect()
    })
  })

  watch(
    () => chat.messages.length,
    (count, formerCount) => scrollToEnd(count <= 2 || formerCount === 0 ? 'instant' : undefined),
    { flush: 'post' },
  )
  watch(
    () => chat.activeId,
    () => scrollToEnd('instant'),
    { flush: 'post' },
  )

  return { isAtBottom: readonly(isAtBottom), scrollToEnd }
}
