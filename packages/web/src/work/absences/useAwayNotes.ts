import { isApiError } from '@/api/errors'
import { useNow } from '@/design/dates/useNow'
import { ignoring } from '@/platform/failures'
import { useAbsencesStore } from '@/stores/calendar/absences'
import { untilText } from './absenceTexts'

/** What stands beside a person's name where they are to be given something: "Urlaub bis 08.01." */
export function useAwayNotes() {
  const absences = useAbsencesStore()
  const { today } = useNow()
  return {
    loadAway: () => absences.loadToday().catch(ignoring(isApiError)),
    awayNoteOf(userId: string) {
      const absence = absences.todayList?.items.find((one) => one.userId === userId)
      return absence && `${absence.label}${untilText(absence.until, today.value)}`
    },
  }
}
