import type { FormErrors, FormValues } from '@vandrel/shared'
import { ref, shallowRef } from 'vue'

/** What is entered in a form, and what is wrong with it: a message goes as soon as its field changes. */
export function useEntries(start: FormValues = {}) {
  const values = shallowRef(start)
  const errors = ref<FormErrors>({})
  /** Keys of signatures under which something was changed. */
  const outdated = shallowRef<readonly string[]>([])

  function change(next: FormValues) {
    for (const key of Object.keys(errors.value)) if (next[key] !== values.value[key]) delete errors.value[key]
    values.value = next
  }
  return { values, errors, outdated, change }
}
