import { computed } from 'vue'
import { api } from '@/api/tables/api'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useAwayNotes } from '@/work/absences/useAwayNotes'

/** The people of the firm, for a select; none when they can't be loaded. */
export function usePeopleOptions() {
  const { data } = useAsyncLoad((signal) => api.forms.people(signal))
  const { loadAway, awayNoteOf } = useAwayNotes()
  void loadAway()
  return computed(() =>
    (data.value ?? []).map(({ id, name, role }) => ({
      value: id,
      label: name,
      role,
      description: awayNoteOf(id),
    })),
  )
}
