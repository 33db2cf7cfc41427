import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { computed, onScopeDispose, watch, type Ref } from 'vue'
import { watchSession } from '@/api/session'
import { keptByPlace } from '@/offline/keptDrafts'
import type { DiaryDraft } from './diaryDraft'

/** What was typed of a day and not saved, and the day as it was known then. */
interface TypedDay {
  entry: BauDiaryEntry
  draft: DiaryDraft
}

const days = keptByPlace<TypedDay>('vandrel-diary')
const placeOf = ({ caseId, date }: BauDiaryEntry) => `${caseId} ${date}`

/** To be awaited before a day is shown: brings back what a closed page has left. */
export const restoreTypedDays = days.restore
export const typedDayOf = (entry: BauDiaryEntry) => days.get(placeOf(entry))

/** Another day of the same site: the page was closed in the evening, and the diary opens on the next morning's. */
export const otherTypedDay = ({ caseId, date }: BauDiaryEntry) =>
  days.all().find(({ entry }) => entry.caseId === caseId && entry.date !== date)?.entry.date

/** Phones close the page in the background. What is typed outlasts that, until it is saved or left behind. */
export function keepTypedDay(
  entry: Readonly<Ref<BauDiaryEntry | null>>,
  draft: Readonly<Ref<DiaryDraft | null>>,
  isEdited: Readonly<Ref<boolean>>,
) {
  const isSameSession = watchSession()
  const place = computed(() => (isEdited.value && entry.value ? placeOf(entry.value) : null))
  watch(
    [place, draft, entry],
    ([now], [before]) => {
      if (before && before !== now) days.forget(before)
      if (now && isSameSession()) days.put(now, { entry: entry.value!, draft: draft.value! })
    },
    { deep: true },
  )
  onScopeDispose(() => place.value && days.forget(place.value))
}
