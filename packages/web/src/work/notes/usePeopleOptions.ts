import { computed } from 'vue'
import { api } from '@/api/tables/api'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'

/** The people of the firm, for a select; none when they can't be loaded. */
export function usePeopleOptions() {
  const { data } = useAsyncLoad((signal) => api.forms.people(signal))
  return computed(() => (data.value ?? []).map(({ id, name, role }) => ({ value: id, label: name, role })))
}
