import { ref, watch, type Ref } from 'vue'
import { changedFields } from '@/platform/changedFields'
import type { notingReplaced } from './useUnfinishedChanges'

/**
 * The form of a record that may load anew while somebody fills it in: the others' changes show, and what the user has
 * changed stays. A save shows what the server made of it: `form.value = formOf(saved)`. With `noteReplaced`, it can also
 * tell of what others had entered where the user's changes stay.
 */
export function useRecordForm<Stored, Form extends object | null>(
  record: () => Stored,
  formOf: (record: Stored) => Form,
  noteReplaced?: ReturnType<typeof notingReplaced>,
): Ref<Form> {
  const form = ref(formOf(record())) as Ref<Form>
  watch(
    record,
    (now, before) => {
      const opened = formOf(before)
      const edits = opened && form.value && changedFields(opened, form.value)
      const next = formOf(now)
      if (edits && next) noteReplaced?.(opened, edits, next)
      form.value = next && { ...next, ...edits }
    },
    { flush: 'sync' },
  )
  return form
}
