import { ref, watch, type Ref } from 'vue'
import { changedFields } from '@/platform/changedFields'

/**
 * The form of a record that may load anew while somebody fills it in: the others' changes show, and what the user has
 * changed stays. A save shows what the server made of it: `form.value = formOf(saved)`.
 */
export function useRecordForm<Stored, Form extends object | null>(
  record: () => Stored,
  formOf: (record: Stored) => Form,
): Ref<Form> {
  const form = ref(formOf(record())) as Ref<Form>
  watch(
    record,
    (now, before) => {
      const opened = formOf(before)
      const edits = opened && form.value && changedFields(opened, form.value)
      const next = formOf(now)
      form.value = next && { ...next, ...edits }
    },
    { flush: 'sync' },
  )
  return form
}
