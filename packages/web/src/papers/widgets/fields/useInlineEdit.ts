import { computed, nextTick, ref, watch } from 'vue'
import { errorMessage, isAbortError } from '@/api/errors'

let editors = 0

/**
 * A value that is edited where it stands: Enter commits, Escape cancels, and an unchanged text closes without a word.
 * `onCommit` refuses a text by throwing; the editor then stays open and tells why.
 */
export function useInlineEdit(startText: () => string, onCommit: (text: string) => unknown) {
  const number = ++editors
  const regionId = `e-inline-${number}`
  const errorId = `e-inline-err-${number}`

  const editing = ref(false)
  const draft = ref('')
  const saving = ref(false)
  const error = ref<string | null>(null)
  const inputAttrs = computed(() => ({
    'data-inline-edit': regionId,
    ...(error.value && { 'aria-invalid': 'true' as const, 'aria-describedby': errorId }),
  }))

  /** A new object for every opening, so that a late answer can't close or blame the next one. */
  let opening: { focused: Element | null; text: string } | null = null

  function start() {
    if (editing.value) return
    opening = { focused: document.activeElement, text: startText() }
    draft.value = opening.text
    error.value = null
    editing.value = true
  }

  const isChanged = () => !!opening && draft.value !== opening.text

  function close(returnFocus: boolean) {
    const focused = opening?.focused
    opening = null
    editing.value = false
    error.value = null
    if (returnFocus && focused instanceof HTMLElement) {
      void nextTick(() => focused.isConnected && focused.focus({ preventScroll: true }))
    }
  }

  let underWay = Promise.resolve(true)

  /** Whether the editor has closed. */
  async function commit({ returnFocus = false } = {}): Promise<boolean> {
    if (!opening || saving.value) return false
    return (underWay = send(opening, returnFocus))
  }

  /** Commits what is typed, also when that is already on its way. False when it was refused. */
  const finish = async () => (saving.value ? underWay : !opening || commit())

  async function send(own: NonNullable<typeof opening>, returnFocus: boolean) {
    if (draft.value === own.text) {
      close(returnFocus)
      return true
    }
    saving.value = true
    const sent = draft.value
    try {
      await onCommit(sent)
      const isTypedOn = ![sent, own.text].includes(draft.value)
      if (opening === own && !isTypedOn) close(returnFocus)
      return true
    } catch (failure) {
      if (opening === own && !isAbortError(failure)) error.value = errorMessage(failure)
      return false
    } finally {
      saving.value = false
    }
  }

  function cancel() {
    if (!opening) return
    draft.value = opening.text
    close(true)
  }

  function onKeydown(event: KeyboardEvent) {
    if (event.isComposing) return
    if (event.key === 'Escape') cancel()
    else if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault() // else the same key presses the button that gets the focus back
      void commit({ returnFocus: true })
    }
  }

  /** Heard first of all, so that the sheet or panel around the editor doesn't close with it. */
  function takeEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.isComposing) return
    if (!(event.target instanceof Element) || !event.target.closest(`[data-inline-edit="${regionId}"]`))
      return
    event.preventDefault()
    event.stopImmediatePropagation()
    cancel()
  }

  watch(editing, (isEditing, _former, onCleanup) => {
    if (!isEditing) return
    window.addEventListener('keydown', takeEscape, true)
    onCleanup(() => window.removeEventListener('keydown', takeEscape, true))
  })

  return {
    editing,
    draft,
    saving,
    error,
    errorId,
    inputAttrs,
    isChanged,
    start,
    commit,
    finish,
    cancel,
    onKeydown,
  }
}
