import { computed, useId } from 'vue'

interface FieldTexts {
  hint?: string
  error?: string
  /** Id of an outside description. */
  describedby?: string
}

/** Ids that tie a control to its label, and to its error or else its hint. */
export function useFieldIds(texts: () => FieldTexts) {
  const id = useId()
  const errorId = `${id}-err`
  const hintId = `${id}-hint`
  const description = computed(() => {
    const { hint, error, describedby } = texts()
    return error ? errorId : describedby || (hint ? hintId : undefined)
  })
  return { id, errorId, hintId, description }
}
