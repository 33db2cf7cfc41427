import { nextTick, onScopeDispose, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import {
  addLayer,
  isKeyOnItsWay,
  moveFocus,
  removeLayer,
  type DismissLayer,
  type DismissReason,
} from './dismissStack'

export interface DismissLayerOptions {
  /** Gets the focus after closing; otherwise the element that had it on opening. */
  returnFocus?: MaybeRefOrGetter<HTMLElement | null | undefined>
  closeOnScroll?: MaybeRefOrGetter<boolean | undefined>
  /** Called when the layer closed, not when its owner set the flag. */
  onClose?: (reason: DismissReason) => void
}

/**
 * Closes what floats on Escape, on a press or a focus outside its elements and, when asked, on scrolling; always
 * only the layers above the one that was meant. Then it gives the focus back, unless the user took it elsewhere.
 */
export function useDismissLayer(
  open: Ref<boolean>,
  elements: readonly MaybeRefOrGetter<Element | null | undefined>[],
  options: DismissLayerOptions = {},
) {
  let reason: DismissReason = 'select'
  let opener: Element | null = null
  let isDisposed = false

  const layer: DismissLayer = {
    contains: (node) => elements.some((element) => toValue(element)?.contains(node)),
    dismiss: close,
    closeOnScroll: () => toValue(options.closeOnScroll) ?? false,
  }

  function close(why: DismissReason = 'select') {
    if (!open.value) return
    reason = why
    removeLayer(layer)
    open.value = false
    options.onClose?.(why)
    // An owner may keep it open: then Escape must go on working.
    void nextTick(() => {
      if (open.value && !isDisposed) addLayer(layer)
    })
  }

  function returnFocus() {
    const target = toValue(options.returnFocus) ?? opener
    if (!(target instanceof HTMLElement) || !target.isConnected) return
    const focused = document.activeElement
    if (!isFree(focused) && !layer.contains(focused)) return
    if (reason !== 'select' || !isKeyOnItsWay()) {
      moveFocus(target)
      return
    }
    setTimeout(() => {
      const now = document.activeElement
      if (!open.value && !isDisposed && (now === focused || isFree(now))) moveFocus(target)
    })
  }

  watch(
    open,
    (isOpen, wasOpen) => {
      if (isOpen) {
        reason = 'select'
        opener = document.activeElement
        addLayer(layer)
      } else if (wasOpen) {
        removeLayer(layer)
        if (reason !== 'outside' && reason !== 'blur') returnFocus()
        opener = null
      }
    },
    { immediate: true },
  )

  onScopeDispose(() => {
    isDisposed = true
    removeLayer(layer)
  })

  return { close }
}

const isFree = (element: Element | null): element is null =>
  element === null || element === document.body || !element.isConnected
