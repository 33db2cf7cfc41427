import { fieldText, isFieldVisible, validateForm, type FormErrors, type FormValues } from '@vandrel/shared'
import { ref, shallowRef } from 'vue'

export const SIGN_AGAIN = 'Nach dieser Unterschrift wurde etwas geändert. Bitte noch einmal unterschreiben.'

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

  /** Without an entry the form may be handed in. */
  function check(schema: Parameters<typeof validateForm>[0]): FormErrors {
    const signedBefore = schema.fields.filter(
      (field) =>
        outdated.value.includes(field.key) &&
        fieldText(values.value[field.key]) &&
        isFieldVisible(field, values.value),
    )
    return {
      ...validateForm(schema, values.value),
      ...Object.fromEntries(signedBefore.map(({ key }) => [key, SIGN_AGAIN])),
    }
  }
  return { values, errors, outdated, change, check }
}
