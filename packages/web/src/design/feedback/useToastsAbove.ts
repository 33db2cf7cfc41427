import { onScopeDispose, watch, watchPostEffect, type Ref } from 'vue'
import { useToast } from '@/stores/toasts'

/** Lifts the toasts over an element at the foot of the screen, whose buttons they would cover. Measured as they come. */
export function useToastsAbove(element: Readonly<Ref<HTMLElement | null>>) {
  const { toasts } = useToast()
  // On the body: the root's value belongs to the ask bars, and the next screen may have set it already.
  const { style } = document.body

  watchPostEffect(() => {
    const top = toasts.length > 0 && element.value?.getBoundingClientRect().top // 0 while it is hidden
    // One that has scrolled up from the foot is not covered. They keep clear of the frame's own foot by themselves.
    if (top && top > innerHeight / 2)
      style.setProperty('--dock-h', `max(0px, ${innerHeight - top}px - var(--screen-bottom, 0px))`)
  })
  const stepDown = () => style.removeProperty('--dock-h')
  watch(element, (shown) => shown ?? stepDown())
  onScopeDispose(stepDown)
}
