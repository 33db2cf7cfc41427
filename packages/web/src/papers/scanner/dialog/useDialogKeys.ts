import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { moveFocus } from '@/design/overlays/dismissStack'
import { trapTab } from '@/design/overlays/tabStops'
import { acquireScrollLock, releaseScrollLock } from '@/design/sheets/scrollLock'

interface KeyActions {
  escape: () => void
  /** Space or Enter while no control has the focus; true when it was used. */
  trigger: () => boolean
}

/** Makes the dialog modal: it holds the page still, keeps the focus and hears every key until it closes. */
export function useDialogKeys(dialog: Readonly<Ref<HTMLElement | null>>, { escape, trigger }: KeyActions) {
  const opener = document.activeElement
  const focusDialog = () => dialog.value?.focus({ preventScroll: true })

  function onKeydown(event: KeyboardEvent) {
    if (!dialog.value || event.isComposing) return
    const isUnclaimed = event.target === document.body || event.target === dialog.value
    if (event.key === 'Escape') {
      event.preventDefault()
      escape()
    } else if (event.key === 'Tab') {
      if (!dialog.value.contains(document.activeElement)) focusDialog()
      trapTab(dialog.value, event)
    } else if ((event.key === ' ' || event.key === 'Enter') && isUnclaimed && !event.repeat && trigger()) {
      event.preventDefault()
    }
  }

  onMounted(() => {
    document.addEventListener('keydown', onKeydown)
    acquireScrollLock()
    focusDialog()
  })
  onBeforeUnmount(() => {
    document.removeEventListener('keydown', onKeydown)
    releaseScrollLock()
    if (opener instanceof HTMLElement) moveFocus(opener)
  })

  return { focusDialog }
}
