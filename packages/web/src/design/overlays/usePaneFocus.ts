import { onBeforeUnmount, watch, type Ref } from 'vue'
import { moveFocus } from './dismissStack'
import { trapTab } from './tabStops'

/** While a pane covers the page it holds the keys like a dialog. When it goes, the focus returns to what opened it. */
export function usePaneFocus(
  pane: Readonly<Ref<HTMLElement | null>>,
  isModal: () => boolean,
  close: () => void,
) {
  const opener = document.activeElement

  function onKeydown(event: KeyboardEvent) {
    const topmost = [...document.querySelectorAll('[aria-modal="true"]')].at(-1)
    if (!pane.value || topmost !== pane.value || event.defaultPrevented) return
    if (event.key === 'Escape') close()
    else if (event.key === 'Tab') trapTab(pane.value, event)
  }

  watch(
    () => isModal() && pane.value,
    (modal, _former, onCleanup) => {
      if (!modal) return
      if (!modal.contains(document.activeElement)) modal.focus({ preventScroll: true })
      document.addEventListener('keydown', onKeydown)
      onCleanup(() => document.removeEventListener('keydown', onKeydown))
    },
    { flush: 'post' },
  )

  onBeforeUnmount(() => {
    if (opener instanceof HTMLElement && pane.value?.contains(document.activeElement)) moveFocus(opener)
  })
}
