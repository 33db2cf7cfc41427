import { watch, type Ref } from 'vue'
import { changedFields } from '@/platform/changedFields'
import { plain } from './keptDrafts'
import { useUnfinished } from './useUnfinished'

/**
 * Keeps what was changed in a form since it was opened, until it is saved or given up, also when the page is closed. The
 * other fields come back as they are by then: a colleague may have changed them. To be called after what fills the form
 * in; for `together` see `changedFields`.
 */
export function useUnfinishedChanges<Form extends object>(
  place: () => string | null,
  form: Ref<Form>,
  ...together: readonly (readonly (keyof Form & string)[])[]
) {
  let opened = {}
  watch(place, () => (opened = plain(form.value)), { immediate: true })
  useUnfinished({
    place,
    entered() {
      const changes = changedFields(opened, form.value, ...together)
      return Object.keys(changes).length > 0 ? changes : null
    },
    restore: (left) => (form.value = { ...form.value, ...left }),
  })
}
