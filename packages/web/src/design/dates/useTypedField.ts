import { computed, ref, watch, type Ref } from 'vue'
import { useEdit } from '@/platform/edits'
import { isCoarsePointer } from '@/platform/environment'

/** What typed text means, or why it means nothing. */
export type Reading = { value: string } | { problem: string }

interface TypedFieldOptions {
  /** How a value is written into the input. */
  write: (value: string) => string
  read: (text: string) => Reading
  onChange: (value: string | null) => void
}

/**
 * A text input for a value with a form of its own. Typing changes only the text; committing reads it.
 * What can't be read stays as it was typed, with the reason, and the value keeps what it was.
 */
export function useTypedField(
  model: Ref<string | null | undefined>,
  { write, read, onChange }: TypedFieldOptions,
) {
  const shown = ref(write(model.value ?? ''))
  const touch = useEdit(() => shown.value)
  const text = computed({
    get: () => shown.value,
    set: (typed) => {
      touch()
      shown.value = typed
    },
  })
  const problem = ref('')
  /** Clearing emits the empty value that the host uses: null or ''. */
  let empty = model.value === null ? null : ''
  let isGivenUp = false

  watch(model, (value) => {
    if (value === null || value === '') empty = value
    const keepsText = isGivenUp && !value
    isGivenUp = false
    if (keepsText) return
    shown.value = write(value ?? '')
    problem.value = ''
  })

  function set(value: string | null) {
    text.value = write(value ?? '')
    problem.value = ''
    if (value === model.value) return
    model.value = value
    onChange(value)
  }

  function clear() {
    if (model.value) set(empty)
    else text.value = problem.value = ''
  }

  /** Empties the value, but not the text, which is still being typed. */
  function giveUp() {
    if (!model.value) return
    isGivenUp = true
    model.value = empty
    onChange(empty)
  }

  /** Whether the text now stands for the value. */
  function commit(): boolean {
    if (!text.value.trim()) {
      if (write(model.value ?? '')) clear()
      else text.value = problem.value = '' // a value of another form was never shown, and must not go with it
      return true
    }
    const reading = read(text.value)
    if ('value' in reading) set(reading.value)
    else problem.value = reading.problem
    return 'value' in reading
  }

  /** The user stays where the text can't be read. A phone's "done" is an Enter, too, but only ends the typing. */
  function commitByEnter(event: KeyboardEvent) {
    const isRead = commit()
    if (isRead && !isCoarsePointer()) return
    event.preventDefault()
    if (isRead && event.target instanceof HTMLElement) event.target.blur()
  }

  return { text, problem, set, clear, giveUp, commit, commitByEnter }
}
