import { onScopeDispose, readonly, ref, watch, type Ref, type WatchSource } from 'vue'

/** Longer than tabbing past the trigger takes, and longer than a closing panel needs to fade out. */
const REST_MS = 250

/**
 * Tells when a panel is about to be asked for: a pointer is down on its trigger, or the keyboard rests there. Built
 * and laid out in that time (`prepared` of `EPopover`), it only has to be shown when the click comes.
 *
 * @param start What the panel starts from. When that changes, the prepared one is out of date.
 */
export function usePreparation(
  trigger: Readonly<Ref<HTMLElement | null>>,
  open: Readonly<Ref<boolean>>,
  start: WatchSource,
) {
  const isPrepared = ref(false)
  let frame = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function prepare() {
    if (!open.value && trigger.value?.matches(':enabled')) isPrepared.value = true
  }

  function cancelRest() {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
  }

  // Counted from the next frame: on a busy device the timer would run out before the closing panel has begun to
  // fade, and the new panel would remove it at once.
  function prepareAfterRest() {
    cancelRest()
    frame = requestAnimationFrame(() => {
      timer = setTimeout(() => {
        if (trigger.value?.matches(':focus-visible')) prepare()
      }, REST_MS)
    })
  }

  function discard() {
    isPrepared.value = false
  }

  // An open panel needs no preparation and is removed on closing, so every opening gets a fresh one.
  watch(
    [open, start],
    () => {
      discard()
      prepareAfterRest()
    },
    { flush: 'sync' },
  )
  onScopeDispose(cancelRest)

  const preparationHandlers = {
    pointerdown: (event: PointerEvent) => event.button === 0 && prepare(),
    // A finger leaves before its click arrives; when it scrolls instead, it is cancelled.
    pointerleave: (event: PointerEvent) => event.pointerType !== 'touch' && discard(),
    pointercancel: discard,
    focus: prepareAfterRest,
    blur: discard,
  }

  return { isPrepared: readonly(isPrepared), preparationHandlers }
}
