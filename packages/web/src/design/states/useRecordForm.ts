import { nextTick, ref, watch, type Ref } from 'vue'
import { changedChoice, changedFields } from '@/platform/changedFields'
import type { notingReplaced } from './useUnfinishedChanges'

/** Of a list, what the user has added or taken out is laid over the list as it is now: nobody's entry replaces another's. */
function mergeLists(opened: object, edits: object, next: object) {
  const [before, now] = [opened, next].map((form) => new Map<string, unknown>(Object.entries(form)))
  for (const [name, entered] of Object.entries(edits)) {
    const [known, theirs] = [before!.get(name), now!.get(name)]
    if (!Array.isArray(entered) || !Array.isArray(known) || !Array.isArray(theirs)) continue
    Object.assign(next, { [name]: changedChoice(known, entered, theirs) })
    Reflect.deleteProperty(edits, name)
  }
}

/** What the server made of the form that was `sent`, and what was typed while it answered: the next change. */
export const savedForm = <Form extends object>(saved: Form, sent: object, form: Form): Form => ({
  ...saved,
  ...changedFields(sent, form),
})

/**
 * For a form that stays open for the next entry: notes what is being sent. Once it is saved, the function given back
 * empties the fields, but leaves what was typed meanwhile; true when nothing was.
 */
export function emptyOnceSaved(...fields: readonly Ref<string | null>[]) {
  const sent = fields.map(({ value }) => value)
  return () => {
    fields.forEach((field, at) => field.value === sent[at] && (field.value = ''))
    return fields.every(({ value }) => !value)
  }
}

/** Hands on the record that the server made of `sent`. What was typed meanwhile stays, also back to what it was before. */
export async function showSaved<Form extends object>(
  form: Ref<Form | null>,
  saved: Form,
  sent: object,
  take: () => void,
) {
  const next = savedForm(saved, sent, form.value ?? saved)
  take()
  await nextTick() // the record may come back as a prop
  form.value = next
}

/**
 * The form of a record that may load anew while somebody fills it in: the others' changes show, and what the user has
 * changed stays. A save shows what the server made of it (`showSaved`). With `noteReplaced`, it can also tell of what
 * others had entered where the user's changes stay.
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
      if (edits && next) {
        mergeLists(opened, edits, next)
        noteReplaced?.(opened, edits, next)
      }
      form.value = next && { ...next, ...edits }
    },
    { flush: 'sync' },
  )
  return form
}
