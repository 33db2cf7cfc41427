import { onScopeDispose, readonly, ref, watch, type Ref, type WatchSource } from 'vue'

const REST_MS = 250 // who only tabs past is gone by then, and so is a panel that has just closed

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
  let timer: ReturnType<typeof setTimeout> | undefined

  function prepare() {
    if (!open.value && trigger.value?.matches(':enabled')) isPrepared.value = true
  }

  function prepareAfterRest() {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (trigger.value?.matches(':focus-visible')) prepare()
    }, REST_MS)
  }

  function discard() {
    isPrepared.value = false
  }

  // Once open, the panel stands by itself, and goes when it closes: every opening gets a fresh one.
  watch(
    [open, start],
    () => {
      discard()
      prepareAfterRest()
    },
    { flush: 'sync' },
  )
  onScopeDispose(() => clearTimeout(timer))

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
