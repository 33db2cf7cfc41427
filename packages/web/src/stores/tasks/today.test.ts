/*
 * Runs the day store against mocked endpoints whose answers are held back, so that a test decides
 * what overtakes what. The cases cover three kinds of race: an answer that arrives after a change
 * of user or workspace, overviews that overlap, and a task action that settles or fails while
 * overviews come and go. List and count are checked together in the action cases, because the
 * store changes both by hand before the server has answered.
 */
import type { Task } from '@vandrel/shared/wire/tasks'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { ApiError } from '@/api/errors'
import { api } from '@/api/tables/api'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { holdNextAnswer, sessionOf } from '@/testing/sessions'
import { overviewOf, taskOf } from '@/testing/tasks'
import { useAuthStore } from '../auth'
import { useTodayStore } from './today'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('shows nobody the day of the user before them, also without a logout between', async () => {
  setActivePinia(createPinia())
  vi.spyOn(api.today, 'get').mockResolvedValue({ needsYou: [{}], stats: { needsYou: 1 } } as never)
  const auth = useAuthStore()
  const today = useTodayStore()

  await auth.finishLogin(sessionOf('anna'))
  await today.load()
  expect(today.tasks).toHaveLength(1)

  await auth.finishLogin(sessionOf('ben'))
  await nextTick()
  expect(today.tasks).toEqual([])
})

// The other three lists are empty in both rows, so a single appointment is what turns the result
// from true to false.
it.each([
  [[], true],
  [[{ title: 'Aufmaß' }], false],
])('is no empty day for a new firm with the appointments %j: %s', async (appointments, isEmpty) => {
  setActivePinia(createPinia())
  const day = { needsYou: [], deadlines: [], recent: [], stats: {}, overview: { appointments } }
  vi.spyOn(api.today, 'get').mockResolvedValue(day as never)
  await useAuthStore().finishLogin(sessionOf('anna'))
  await useTodayStore().load()
  expect(useTodayStore().isEmpty).toBe(isEmpty)
})

it('neither shows nor keeps the private day that arrives in the firm', async () => {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  const today = useTodayStore()
  await auth.finishLogin(sessionOf('anna', 'private'))
  const late = holdNextAnswer()
  const loading = today.load()
  await late.asked

  await auth.finishLogin(sessionOf('anna', 'firm'))
  // By now the login has reset the store and cancelled this request, so `refresh` must return
  // before it writes either the data or the cache.
  late.answer({ needsYou: [{}], stats: { needsYou: 1 } })
  await loading
  expect(today).toMatchObject({ data: null, error: null, loading: false })
  expect(localStorage.getItem('zandro.cache.today')).toBeNull()
})

it('keeps the newer day when an older answer comes last', async () => {
  setActivePinia(createPinia())
  const today = useTodayStore()
  const older = holdNextAnswer()
  const first = today.refresh()
  await older.asked
  vi.spyOn(api.today, 'get').mockResolvedValue({ needsYou: [], stats: { needsYou: 0 } } as never)
  // Starting this request makes the first one outdated; its single task must not replace the empty
  // list afterwards.
  await today.refresh()
  older.answer({ needsYou: [{}], stats: { needsYou: 1 } })
  await first
  expect(today.tasks).toEqual([])
})

it('waits for the overview that is already on its way, and asks again after it failed', async () => {
  setActivePinia(createPinia())
  const late = lateAnswer<ReturnType<typeof overviewOf>>()
  const get = vi.spyOn(api.today, 'get').mockReturnValueOnce(late.promise).mockResolvedValue(overviewOf([]))
  const today = useTodayStore()
  const first = today.load()
  await vi.waitFor(() => expect(get).toHaveBeenCalled())
  // Returns without asking, because a request is running and was started less than
  // `TODAY_FRESH_MS` ago.
  await today.load()
  expect(get).toHaveBeenCalledOnce()

  // The failure leaves no data and `loadedAt` at 0, so the next `load` asks a second time, and its
  // success clears the error.
  late.refuse(noNetwork())
  await first
  await today.load()
  expect(today).toMatchObject({ loading: false, error: null, tasks: [] })

  // Makes the day stale. The first of the two loads sets `refreshing` before it first waits, so
  // the second one joins it: three calls in all, not four.
  today.loadedAt = 0
  await Promise.all([today.load(), today.load()])
  expect(get).toHaveBeenCalledTimes(3)
})

describe('a task whose action fails', () => {
  const [a, b, c] = [taskOf('a'), taskOf('b'), taskOf('c')]

  // Leaves the store with a and c shown and the action on b still unanswered. Any further action
  // never gets an answer, so its task stays out for the rest of the test.
  async function failingLater() {
    setActivePinia(createPinia())
    const get = vi.spyOn(api.today, 'get').mockResolvedValue(overviewOf([a, b, c]))
    const today = useTodayStore()
    await today.refresh()
    const late = lateAnswer<Task>()
    vi.spyOn(api.tasks, 'action')
      .mockReturnValueOnce(late.promise)
      .mockReturnValue(new Promise(() => {}))
    const acting = today.runTaskAction('b', 'done')
    // Refuses the held answer, then hands back the running action, so that awaiting `fail` also
    // waits until the task has been put back.
    const fail = (failure: Error = noNetwork()) => (late.refuse(failure), acting)
    const shown = () => [today.tasks.map(({ id }) => id).join(''), today.data?.stats.needsYou]
    return { today, get, fail, shown }
  }

  it('comes back in its place, and leaves the count of another action alone', async () => {
    const { today, fail, shown } = await failingLater()
    void today.runTaskAction('c', 'done')
    expect(shown()).toEqual(['a', 1])
    await fail()
    // b returns at index 1 and adds one to the present count, 1 + 1 = 2. Restoring the count from
    // before the press would give 3 and bring c back into it.
    expect(shown()).toEqual(['ab', 2])
  })

  it('is not listed twice when an overview has brought it back already', async () => {
    const { today, fail, shown } = await failingLater()
    // This overview lists b and counts it already, so putting it back once more would show it
    // twice and count 4.
    await today.refresh()
    await fail()
    expect(shown()).toEqual(['abc', 3])
  })

  it('goes once the server speaks again, if only the answer got lost', async () => {
    const { today, get, fail, shown } = await failingLater()
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json({})))
    // `load` runs inside a scope, as it would in a component, and the scope is stopped even when
    // the test fails.
    const screen = effectScope()
    onTestFinished(() => screen.stop())
    void screen.run(() => today.load())
    await new Promise((passed) => setTimeout(passed, 2)) // news count from the next millisecond
    await fail(new ApiError(0, 'network', 'Keine Verbindung'))
    // Status 0 leaves open whether the server did the work, so b is back in the list at first.
    // Only this later overview, which lacks b, takes it out for good.
    get.mockResolvedValue(overviewOf([a, c]))
    await vi.waitUntil(() => today.tasks.length === 2, { timeout: 8000 })
    expect(shown()).toEqual(['ac', 2])
  })

  it('stays out of the next user’s day', async () => {
    const { today, get, fail, shown } = await failingLater()
    await useAuthStore().finishLogin(sessionOf('ben'))
    get.mockResolvedValue(overviewOf([]))
    // Ben needs a loaded day here: with no data nothing can be put back anyway, and the check for
    // the same session would go untested.
    await today.refresh()
    await fail()
    expect(shown()).toEqual(['', 0])
  })
})

it('takes a settled task out again that an overview brought back meanwhile', async () => {
  setActivePinia(createPinia())
  const get = vi.spyOn(api.today, 'get').mockResolvedValue(overviewOf([taskOf('a')]))
  const today = useTodayStore()
  await today.refresh()
  const late = lateAnswer<Task>()
  vi.spyOn(api.tasks, 'action').mockReturnValue(late.promise)
  const acting = today.runTaskAction('a', 'done')
  // Brings the task back while its action is still running, as the mocked overview goes on listing
  // it.
  await today.refresh()

  // The refresh after the action fails, so the list can only be right if the action itself removes
  // the task a second time.
  get.mockRejectedValue(noNetwork())
  late.give({ ...taskOf('a'), status: 'done' })
  await acting
  expect(today.data).toMatchObject({ needsYou: [], stats: { needsYou: 0 } })
})

it('drops an overview that was asked for before a task was settled', async () => {
  setActivePinia(createPinia())
  const today = useTodayStore()
  today.data = overviewOf([taskOf('a')])
  const older = holdNextAnswer()
  const refreshing = today.refresh()
  await older.asked
  vi.spyOn(api.tasks, 'action').mockReturnValue(new Promise(() => {}))
  // Taking the task out cancels the overview on its way and clears `refreshing` itself, since a
  // cancelled request no longer touches that flag. The action never answers, so no new refresh
  // hides the result.
  void today.runTaskAction('a', 'done')
  older.answer(overviewOf([taskOf('a')]))
  await refreshing
  expect(today).toMatchObject({ tasks: [], refreshing: false })
})
