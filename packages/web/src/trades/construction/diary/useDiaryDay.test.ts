/*
 * Drives useDiaryDay through loading, typing, saving and switching days, with bauApi mocked and
 * the outbox, the cache and the typed days real. openDiary stands in for a page: it runs the
 * composable in an effect scope, and the test changes `day` to move to another date. The load has
 * to be mocked before that, and a case waits for the draft before it types. Promises that never
 * settle play a stalled line; saves that meet one are started with `void`, since awaiting them
 * could hang the test.
 */
import type { BauDiaryEntry, BauDiarySaved } from '@vandrel/shared/wire/construction'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { ApiError } from '@/api/errors'
import { beginNextSession, setSessionOwner } from '@/api/session'
import { bauApi } from '@/api/tables/bauApi'
import { useToast } from '@/stores/toasts'
import { bauCache } from '../offline/bauCache'
import { bauOutbox } from '../offline/bauOutbox'
import { blankDay, newStaffDraft } from './diaryDraft'
import { typedDayOf } from './typedDays'
import { useDiaryDay } from './useDiaryDay'

const [MONDAY, TUESDAY] = ['2026-03-09', '2026-03-10']
const entryOf = (date: string, workDone = ''): BauDiaryEntry => ({ ...blankDay('site', date), workDone })

let scope: ReturnType<typeof effectScope>
// Waiting and cached days would otherwise reach the next case, as they use the same site and
// Monday.
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  scope = effectScope()
})
afterEach(() => {
  // Ends the watchers of every diary the case has opened, also where it opened two.
  scope.stop()
  vi.restoreAllMocks()
  setSessionOwner(null)
})

/**
 * Each call makes its own outbox object, as a second window would. What waits is still shared
 * between them.
 */
function openDiary() {
  const day = ref(MONDAY)
  const options = { caseId: () => 'site', day, outbox: bauOutbox(), onSaved: vi.fn(), onQueued: vi.fn() }
  return { day, ...scope.run(() => useDiaryDay(options))! }
}

it('saves a day while the answer to another one is still on its way', async () => {
  vi.spyOn(bauApi, 'diary').mockImplementation((_site, date) => Promise.resolve({ entry: entryOf(date) }))
  const saved: string[] = []
  vi.spyOn(bauApi, 'saveDiary').mockImplementation((_site, date, { workDone }) => {
    saved.push(`${date} ${workDone}`)
    return new Promise(() => {})
  })
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  diary.draft.value!.workDone = 'Estrich'
  void diary.save()
  // The second call meets a save that is under way and must not send again: Monday appears only
  // once in `saved`.
  void diary.save()
  expect(diary.saving.value).toBe(true)

  diary.day.value = TUESDAY
  // Gives the change of day time to take effect. Without it, waitUntil could be content with
  // Monday's draft.
  await nextTick()
  await vi.waitUntil(() => diary.draft.value)
  // `saving` belongs to the day on screen, so Monday's open answer must not block Tuesday's
  // button.
  expect(diary.saving.value).toBe(false)
  diary.draft.value!.workDone = 'Putz'
  void diary.save()
  await vi.waitFor(() => expect(saved).toEqual([`${MONDAY} Estrich`, `${TUESDAY} Putz`]))
})

it('keeps what was saved when an answer from before comes late', async () => {
  const load = vi.spyOn(bauApi, 'diary').mockResolvedValue({ entry: entryOf(MONDAY, 'alt') })
  vi.spyOn(bauApi, 'saveDiary').mockImplementation((_site, date, { workDone }) =>
    Promise.resolve<BauDiarySaved>({ entry: entryOf(date, workDone), created: false }),
  )
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  let answer = (_: { entry: BauDiaryEntry }) => {}
  // Only the reload gets the answer that is held back. The read that saveDay does first takes the
  // standing mock, so the reload has to be called before the save.
  load.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const late = diary.reload()
  diary.draft.value!.workDone = 'neu'
  await diary.save()
  // The old text arrives after "neu" was saved. Taking it over would undo the save on screen.
  answer({ entry: entryOf(MONDAY, 'alt') })
  await late
  expect(diary.draft.value).toMatchObject({ workDone: 'neu' })
})

// saveBodyOf would quietly make null hours of "lang" and one person of an empty count, so the save
// has to stop before it builds a body.
it('saves no day while people or their hours in it can’t be read: they would be gone', async () => {
  vi.spyOn(bauApi, 'diary').mockResolvedValue({ entry: entryOf(MONDAY) })
  const send = vi.spyOn(bauApi, 'saveDiary').mockReturnValue(new Promise(() => {}))
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  const row = newStaffDraft({ name: 'Nord', kind: 'own', count: 2, hours: null })
  diary.draft.value!.staff.push({ ...row, hours: 'lang' })
  await diary.save()
  diary.draft.value!.staff[0]!.hours = '-8'
  await diary.save()
  diary.draft.value!.staff[0]!.hours = '45 min'
  await diary.save()
  Object.assign(diary.draft.value!.staff[0]!, { hours: '8', count: '' })
  await diary.save()
  expect(send).not.toHaveBeenCalled()

  // The same row goes out once its figures can be read, which shows that it was the figures that
  // held it back.
  Object.assign(diary.draft.value!.staff[0]!, { hours: '8,5 Std', count: 3 })
  void diary.save()
  await vi.waitFor(() => expect(send).toHaveBeenCalled())
})

it('leaves a crew without a name in the form when the day saved without network was sent', async () => {
  let isOnline = true
  // Status 0 stands for a server that was not reached. Failing the read is enough to fail a save,
  // because saveDay reads the day before it writes.
  const answer = <Answer>(value: Answer) =>
    isOnline ? Promise.resolve(value) : Promise.reject(new ApiError(0, 'network', '…'))
  vi.spyOn(bauApi, 'diary').mockImplementation((_site, date) => answer({ entry: entryOf(date) }))
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  isOnline = false
  // saveBodyOf leaves out rows without a name, so this one exists only in the form. Refilling the
  // form from the saved day would lose it.
  diary.draft.value!.staff.push(newStaffDraft({ name: '', kind: 'own', count: 2, hours: 4 }))
  await diary.save()
  isOnline = true
  await diary.reload()
  expect(diary.draft.value!.staff).toMatchObject([{ name: '', hours: '4' }])
  diary.day.value = TUESDAY
  // Waits for the entry's date, since a draft, Monday's, is there all along.
  await vi.waitUntil(() => diary.entry.value?.date === TUESDAY)
  expect(diary.draft.value!.staff).toEqual([])
})

it('has a day on the device before it is sent, and asks nobody to stay for the answer', async () => {
  vi.spyOn(bauApi, 'diary').mockResolvedValueOnce({ entry: entryOf(MONDAY) })
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  vi.spyOn(bauApi, 'diary').mockReturnValue(new Promise(() => {})) // the line stalls
  diary.draft.value!.workDone = 'Estrich'
  void diary.save()
  // Checked without awaiting anything: the body has to be in the outbox before the first request,
  // or closing the page at this moment would lose it. A fresh outbox object finds it too.
  expect(bauOutbox().waitingDiary('site', MONDAY)?.body.workDone).toBe('Estrich')
  expect(diary.isEdited.value).toBe(false)
  // The answer never comes, so the day has to count as queued after some time without one.
  await vi.waitFor(() => expect(diary.isQueued.value).toBe(true))
})

it('keeps what is typed during a save on top of what is being saved, unless that is refused', async () => {
  vi.spyOn(bauApi, 'diary').mockResolvedValue({ entry: entryOf(MONDAY) })
  // Holds the place until the promise is made. Its executor runs at once, so `refuse` is the real
  // one before the diary opens.
  let refuse = (_: ApiError) => {}
  vi.spyOn(bauApi, 'saveDiary').mockReturnValue(new Promise((_, reject) => (refuse = reject)))
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  diary.draft.value!.workDone = 'Estrich'
  const saving = diary.save()
  diary.draft.value!.workDone = 'Estrich, Putz'
  // keepTypedDay stores in a watcher, which runs only after the current code, so what is kept is
  // up to date one tick later.
  await nextTick()
  // Only site and date matter for finding a typed day, not the text of the entry passed in.
  const kept = () => typedDayOf(entryOf(MONDAY))
  expect(kept()).toMatchObject({ entry: { workDone: 'Estrich' }, draft: { workDone: 'Estrich, Putz' } })

  // Refusing earlier would reject a promise that nobody handles yet.
  await vi.waitFor(() => expect(bauApi.saveDiary).toHaveBeenCalled())
  refuse(new ApiError(403, 'forbidden', 'Das darfst Du nicht.'))
  await saving
  // After the refusal "Estrich" is not saved anywhere, so the entry goes back to the empty day
  // while the typed text stays.
  expect(kept()).toMatchObject({ entry: { workDone: '' }, draft: { workDone: 'Estrich, Putz' } })
})

it('shows the device’s copy of a day while the line stalls, and saves what is written on it', async () => {
  bauCache.diary.save(entryOf(MONDAY, 'Estrich'), 'site', MONDAY)
  let answer = (_: { entry: BauDiaryEntry }) => {}
  vi.spyOn(bauApi, 'diary').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const diary = openDiary()
  await vi.waitFor(() => expect(diary.draft.value).toMatchObject({ workDone: 'Estrich' }))
  diary.draft.value!.workDone = 'Estrich\nPutz'
  // The server's day is newer and has another line, but the draft has been edited on the device's
  // copy by now and must not be replaced.
  answer({ entry: { ...entryOf(MONDAY, 'Estrich\nFenster'), version: 2 } })
  await vi.waitFor(() => expect(diary.loading.value).toBe(false))
  expect(diary.draft.value).toMatchObject({ workDone: 'Estrich\nPutz' })
})

it('keeps what two windows write of one day while the line stalls', async () => {
  vi.spyOn(bauApi, 'diary').mockResolvedValue({ entry: entryOf(MONDAY, 'Estrich') })
  const [one, other] = [openDiary(), openDiary()]
  // Both windows have to start from "Estrich" before the line stalls, so that each adds one line
  // to the same known text.
  await vi.waitUntil(() => one.draft.value && other.draft.value)
  vi.spyOn(bauApi, 'diary').mockReturnValue(new Promise(() => {}))
  one.draft.value!.workDone = 'Estrich\nPutz'
  void one.save()
  other.draft.value!.workDone = 'Estrich\nFenster'
  void other.save()
  // The second save merges with what already waits, own line first, and shows the result at once.
  // Nothing here can come from the server, which doesn't answer any more.
  expect(bauOutbox().waitingDiary('site', MONDAY)?.body.workDone).toBe('Estrich\nFenster\nPutz')
  expect(other.draft.value!.workDone).toBe('Estrich\nFenster\nPutz')
})

it('shows both texts of a day that are too long together, and saves what the user leaves of them', async () => {
  const theirs = { ...entryOf(MONDAY, 'Fenster'), version: 1 }
  vi.spyOn(bauApi, 'diary')
    .mockResolvedValueOnce({ entry: entryOf(MONDAY) })
    .mockResolvedValue({ entry: theirs })
  const save = vi.spyOn(bauApi, 'saveDiary').mockImplementation(async (_site, date, { workDone }) => {
    // "Estrich" and "Fenster" have 7 characters each and 15 with the line break, so either passes
    // alone and both together are refused.
    if (workDone.length > 12) throw new ApiError(422, 'invalid', 'Der Text ist zu lang.')
    return { entry: entryOf(date, workDone), created: false }
  })
  const diary = openDiary()
  await vi.waitUntil(() => diary.draft.value)
  diary.draft.value!.workDone = 'Estrich'
  await diary.save()
  expect(diary.draft.value!.workDone).toBe('Estrich\nFenster')
  // The user has now seen "Fenster" and taken it out. The next save has to count it as known, or
  // the merge would bring it back and fail again.
  diary.draft.value!.workDone = 'Estrich'
  await diary.save()
  expect(save.mock.lastCall![2].workDone).toBe('Estrich')
})

it('brings back what was typed of a day when the phone had closed the page, and nothing that was left behind', async () => {
  const signIn = () => {
    beginNextSession() // what the page held in memory ends with the session
    setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  }
  signIn()
  const load = vi.spyOn(bauApi, 'diary').mockResolvedValue({ entry: entryOf(MONDAY, 'Estrich') })
  // This diary's scope is not stopped here: disposing of it would forget the typed day, as on
  // leaving the page, while a phone that closes a page runs no such step.
  const closed = openDiary()
  await vi.waitUntil(() => closed.draft.value)
  closed.draft.value!.workDone = 'Estrich\nPutz'
  await nextTick()
  signIn()

  // A colleague has saved in the meantime, so the restored draft rests on an older day and has to
  // be merged with "Fenster".
  load.mockResolvedValue({ entry: { ...entryOf(MONDAY, 'Estrich\nFenster'), version: 2 } })
  const save = vi.spyOn(bauApi, 'saveDiary').mockReturnValue(new Promise(() => {}))
  const diary = openDiary()
  await vi.waitUntil(() => diary.isEdited.value)
  expect(useToast().toasts).toMatchObject([{ text: expect.stringContaining('noch nicht gespeichert') }])
  void diary.save()
  await vi.waitUntil(() => save.mock.calls[0])
  // Sorted, because only the survival of all three lines matters here, not their order.
  expect(save.mock.calls[0]![2].workDone.split('\n').sort()).toEqual(['Estrich', 'Fenster', 'Putz'])

  diary.draft.value!.workDone = 'Tippfehler'
  diary.day.value = TUESDAY // after the question whether to leave it
  // Without this tick, Monday to Tuesday and back would look to a watcher like no change, and the
  // typed text would not be dropped.
  await nextTick()
  diary.day.value = MONDAY
  await vi.waitUntil(() => diary.draft.value)
  expect(diary.isEdited.value).toBe(false)
})
