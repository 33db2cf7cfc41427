import type { BauDiaryEntry } from '@vandrel/shared/wire/construction'
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { isApiError, isUnreached } from '@/api/errors'
import { bauApi } from '@/api/tables/bauApi'
import { useAction } from '@/design/states/useAction'
import { useAsyncLoad } from '@/design/states/useAsyncLoad'
import { withCopyMeanwhile } from '@/offline/copyMeanwhile'
import { isFinalRefusal } from '@/offline/outbox'
import { ignoring } from '@/platform/failures'
import { useToast } from '@/stores/toasts'
import { bauCache } from '../offline/bauCache'
import type { BauOutbox, WaitingDiary } from '../offline/bauOutbox'
import { draftOf, namelessCrews, saveBodyOf, staffProblem, withSaved, type DiaryDraft } from './diaryDraft'
import { dayOnDevice, loadDiaryDay, withWaiting } from './loadDiaryDay'
import { mergedNote } from '@/platform/mergedText'
import { isSameText, mergedDay, saveDay, type DayBefore } from './saveDay'
import { keepTypedDay, restoreTypedDays, typedDayOf } from './typedDays'

interface DiaryDayOptions {
  caseId: () => string
  day: Ref<string>
  outbox: BauOutbox
  onSaved: () => void
  onQueued: () => void
}

/** One day of the diary in its form. There is none until the day is there, so no day gets another one's text. */
export function useDiaryDay({ caseId, day, outbox, onSaved, onQueued }: DiaryDayOptions) {
  const toast = useToast()
  const entry = shallowRef<BauDiaryEntry | null>(null)
  const draft = ref<DiaryDraft | null>(null)
  const isLastState = ref(false)
  const isQueued = ref(false)

  /** The form as it was when it last agreed with what is stored. */
  const stored = ref('')
  const isEdited = computed(() => draft.value !== null && JSON.stringify(draft.value) !== stored.value)
  keepTypedDay(entry, draft, isEdited)

  function apply(next: BauDiaryEntry) {
    entry.value = next
    draft.value = draftOf(next)
    stored.value = JSON.stringify(draft.value)
  }

  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  /** Tells afterwards whether the same day is still shown: a late answer belongs to no other. */
  function watchPlace() {
    const [ofCase, ofDay] = [caseId(), day.value]
    return { caseId: ofCase, date: ofDay, isHere: () => isOpen && caseId() === ofCase && day.value === ofDay }
  }

  const checkQueue = () => (isQueued.value = !!outbox.waitingDiary(caseId(), day.value))

  const {
    data: loaded,
    loading,
    error,
    reload,
    abort: dropLoad,
  } = useAsyncLoad(
    async (signal) => {
      checkQueue() // at first: it may be sent before the answer comes, which `refresh` has to notice
      const loading = loadDiaryDay(outbox, caseId(), day.value, signal)
      return (await Promise.all([loading, restoreTypedDays()]))[0]
    },
    {
      key: () => [caseId(), day.value],
      copy() {
        const entry = dayOnDevice(outbox, caseId(), day.value)
        return entry && { entry, isLastState: false }
      },
    },
  )
  watch(
    loaded,
    (next) => {
      if (!next) {
        entry.value = draft.value = null
        isLastState.value = false
        return
      }
      isLastState.value = next.isLastState
      if (!isEdited.value) {
        const typed = typedDayOf(next.entry)
        const isSameDay = entry.value?.date === next.entry.date && entry.value.caseId === next.entry.caseId
        const nameless = draft.value && isSameDay ? namelessCrews(draft.value) : [] // not saved, still to be named
        apply(typed?.entry ?? next.entry)
        if (!typed) return void draft.value?.staff.push(...nameless)
        draft.value = typed.draft
        toast.info('Du hattest schon angefangen – das ist noch nicht gespeichert.')
      }
    },
    { flush: 'sync' },
  )

  /** To be called when the outbox may have been sent: what arrived shows as saved. */
  function refresh() {
    const wasQueued = isQueued.value
    if (!checkQueue() && wasQueued && !isEdited.value) void reload()
  }

  /** The device keeps one text for a day: what another window has put there would be gone with this one's save. */
  function takeFromOtherWindow(known: BauDiaryEntry, waiting?: WaitingDiary) {
    if (!waiting) return
    takeIn({ ...withWaiting(known, waiting), version: known.version + 1 }, { known })
  }

  /** Puts what others wrote into the form; false when there is nothing. */
  function takeIn(theirs: BauDiaryEntry, before: DayBefore) {
    if (!draft.value) return false
    const mine = saveBodyOf(draft.value, theirs.photoIds)
    const both = mergedDay(mine, theirs, before)
    if (isSameText(both, mine)) return false
    const { dictation, staff } = draft.value
    const rest = staff.filter(({ name }) => !name.trim())
    draft.value = { ...draftOf(withSaved(theirs, both)), dictation }
    draft.value.staff.push(...rest)
    return true
  }

  /** With what others wrote, a text may have become too long: only here can it be shortened. */
  async function showRefused({ caseId: id, date, isHere }: ReturnType<typeof watchPlace>, sent: DayBefore) {
    const now = (await bauApi.diary(id, date).catch(ignoring(isApiError)))?.entry
    if (!now || !isHere() || !takeIn(now, sent)) return
    entry.value = now
    toast.info(mergedNote())
  }

  async function saveShownDay() {
    if (!draft.value || !entry.value) return
    const problem = staffProblem(draft.value)
    if (problem) return toast.error(problem)
    const place = watchPlace()
    const { caseId: id, date, isHere } = place
    const known = entry.value
    const nameless = namelessCrews(draft.value)
    takeFromOtherWindow(known, outbox.waitingDiary(id, date))
    const sent = JSON.stringify(draft.value)
    const body = saveBodyOf(draft.value, known.photoIds)
    const askForNames = () =>
      nameless.length > 0 && toast.info('Ohne Namen speichere ich keine Zeile beim Personal – wer war da?')
    // First onto the device: the phone may go away before the server answers.
    const waiting = outbox.putDiary(id, date, { ...body, autoWeather: true }, known)
    const isKept = outbox.holds(waiting)
    const formerly = stored.value
    const kept = withSaved(known, body)
    if (isKept) {
      stored.value = sent
      entry.value = kept
    }
    try {
      const saving = outbox.sendNow(waiting, () => saveDay(id, date, body, waiting))
      const { entry: saved, created, isMerged } = await withCopyMeanwhile(saving, () => isKept, showAsWaiting)
      bauCache.diary.save(saved, id, date)
      if (isHere()) {
        dropLoad() // it may have been asked for before, and would bring the former text back
        isLastState.value = false
        checkQueue()
        // What was typed meanwhile is newer than the answer, and lacks what others wrote.
        if (JSON.stringify(draft.value) === sent) {
          apply(saved)
          draft.value.staff.push(...nameless)
        } else entry.value = isMerged ? withSaved({ ...saved, version: known.version }, body) : saved
      }
      toast.success(created ? 'Bautagebuch gespeichert.' : 'Bautagebuch aktualisiert.')
      if (isMerged) toast.info(mergedNote())
      askForNames()
      onSaved()
    } catch (failure) {
      if (!isUnreached(failure)) {
        // The form still has it, and says why. Elsewhere the entry stays to be opened again.
        if (isHere()) {
          if (stored.value === sent) stored.value = formerly
          if (entry.value === kept) entry.value = known
          if (isFinalRefusal(failure)) {
            outbox.remove(waiting.id)
            await showRefused(place, waiting)
          }
          checkQueue()
          onQueued()
        }
        throw failure
      }
      if (!isKept)
        return toast.error(
          'Ohne Netz und ohne Platz auf diesem Gerät kann ich den Eintrag nicht speichern. Lass ihn offen, bis Du wieder Netz hast.',
        )
      bauCache.diary.save(kept, id, date)
      if (isHere()) entry.value = kept
      showAsWaiting()
      toast.info('Ohne Netz gespeichert – der Eintrag geht raus, sobald Du wieder Netz hast.')
      askForNames()
    }

    function showAsWaiting() {
      if (isHere()) checkQueue()
      onQueued()
    }
  }

  /** One for each day: a slow answer to one must not swallow the press that saves the next. */
  const saves = new Map<string, ReturnType<typeof useAction<[]>>>()
  function saveOfDay() {
    const place = `${caseId()} ${day.value}`
    const action = saves.get(place) ?? useAction(saveShownDay)
    saves.set(place, action)
    return action
  }
  const saving = computed(() => saveOfDay().busy.value)
  const save = () => saveOfDay().run()

  return {
    entry,
    draft,
    isEdited,
    isLastState,
    isQueued,
    loading,
    error,
    reload,
    refresh,
    saving,
    save,
    watchPlace,
  }
}
