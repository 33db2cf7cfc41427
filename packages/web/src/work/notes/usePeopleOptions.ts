import { computed } from 'vue'
import { api } from '@/api/tables/api'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { useAwayNotes } from '@/work/absences/useAwayNotes'

/** The people of the firm, for a select; none when they can't be loaded. Guests only read, and could tick nothing off. */
export function usePeopleOptions({ includeGuests = false } = {}) {
  const { data } = useAsyncLoad((signal) => api.forms.people(signal))
  const { loadAway, awayNoteOf } = useAwayNotes()
  void loadAway()
  return computed(() =>
    (data.value ?? [])
      .filter(({ role }) => includeGuests || role !== 'guest')
      .map(({ id, name, role }) => ({ value: id, label: name, role, description: awayNoteOf(id) })),
  )
}
