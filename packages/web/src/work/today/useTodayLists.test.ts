/*
 * Follows deadlines through the lists of the day's screen: as rows to act on, in the side list and
 * in the summary's count. Each test mounts the composable on the day's route, mocks the requests
 * and refreshes the store, then compares the computed lists. The address and the clock are varied
 * too, since both change what is listed.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { api } from '@/api/tables/api'
import { useTodayStore } from '@/stores/tasks/today'
import { mountAt } from '@/testing/mountAt'
import { deadlineOf, overviewOf, taskOf } from '@/testing/tasks'
import { FINISH_DEADLINE } from './now/nowItems'
import { useTodayLists } from './useTodayLists'

afterEach(() => vi.restoreAllMocks())

it('hides a finished deadline and its hint, also when a later overview still lists them, until it is open again', async () => {
  const overview = overviewOf([taskOf('task')], {
    deadlines: [
      deadlineOf('discount', '2999-01-01'),
      deadlineOf('payment', '2999-02-01'),
      deadlineOf('notice', '2999-03-01', { kind: 'cancellation' }),
    ],
    stats: { needsYou: 6, filedSinceYesterday: 0 },
    overview: { focus: [{ id: 'skonto:discount', kind: 'skonto', text: 'Skonto' }] },
  })
  // Each request gets its own copy, so what the test changes in the overview reaches the store
  // with the next refresh only.
  vi.spyOn(api.today, 'get').mockImplementation(async () => structuredClone(overview))
  const patch = vi.spyOn(api.deadlines, 'patch').mockResolvedValue(overview.deadlines[0]!)
  const { state: lists } = await mountAt('heute', '', useTodayLists)
  await useTodayStore().refresh()
  const sideIds = () => lists.sideDeadlines.value.map(({ id }) => id)
  // Six need the user, one of them listed as a task, which leaves 5 beyond the list. With the two
  // rows, the task and the discount, that makes 7.
  expect(lists.summary.value[1]?.text).toBe('7 brauchen Dich')
  // The discount is missing here because it already has a row of its own.
  expect(sideIds()).toEqual(['notice', 'payment'])

  const row = lists.nowItems.value[0]!
  // The second call finds the id among those being finished and returns, hence a single patch.
  await Promise.all([lists.act(row, FINISH_DEADLINE), lists.act(row, FINISH_DEADLINE)])
  await useTodayStore().refresh()
  expect(patch).toHaveBeenCalledOnce()
  expect(lists.nowItems.value.map(({ key }) => key)).toEqual(['task:task'])
  expect(sideIds()).toEqual(['notice', 'payment'])

  // The finished id is forgotten once an overview comes without it. Listed again after that, the
  // deadline counts as reopened, so both refreshes are needed.
  const [finished] = overview.deadlines.splice(0, 1)
  await useTodayStore().refresh()
  overview.deadlines.push(finished!)
  await useTodayStore().refresh()
  expect(lists.nowItems.value[0]).toMatchObject({ refId: 'discount' })
})

it('puts a deadline that the calendar leads to first, and a legal one leads on to its book', async () => {
  const deadlines = [
    deadlineOf('late', '2001-01-01', { legal: true, caseId: 'file' }),
    deadlineOf('far', '2999-01-01'),
  ]
  vi.spyOn(api.today, 'get').mockResolvedValue(overviewOf([], { deadlines }))
  // The query names the far deadline, which puts it before the overdue one.
  const { state: lists } = await mountAt('heute', '?frist=far', useTodayLists)
  await useTodayStore().refresh()
  expect(lists.nowItems.value).toMatchObject([
    { refId: 'far', primary: FINISH_DEADLINE },
    { refId: 'late', primary: { to: '/fristenbuch?akte=file' } },
  ])
})

it("names the day of a deadline, and claims no news, when the overview is yesterday's", async () => {
  const focus = [
    { id: 'skonto:discount', kind: 'skonto' as const, text: 'Skonto', detail: 'Bis morgen bezahlen' },
  ]
  const overview = overviewOf([], { deadlines: [deadlineOf('discount', '2999-01-01')], overview: { focus } })
  vi.spyOn(api.today, 'get').mockResolvedValue(overview)
  const { state: lists } = await mountAt('heute', '', useTodayLists)
  const today = useTodayStore()
  await today.refresh()
  expect(lists.nowItems.value[0]?.meta).toBe('Bis morgen bezahlen')
  expect(lists.summary.value.map(({ key }) => key)).toEqual(['filed', 'open'])
  // A state from a day ago makes "morgen" wrong, so the hint names the date, and the item on filed
  // documents goes.
  today.stateAt = Date.now() - 86_400_000
  expect(lists.nowItems.value[0]?.meta).toBe('Bis 01.01.2999')
  expect(lists.summary.value.map(({ key }) => key)).toEqual(['open'])
})

it('calls a deadline overdue also on the second day without network', async () => {
  // Fakes the date alone; timers run on, so mounting and loading can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 8, 17) })
  onTestFinished(() => void vi.useRealTimers())
  const overview = overviewOf([], { deadlines: [deadlineOf('appeal', '2027-01-09')] })
  vi.spyOn(api.today, 'get').mockResolvedValue(overview)
  const { state: lists } = await mountAt('heute', '', useTodayLists)
  await useTodayStore().refresh()
  const rowsOn = (day: number) => {
    vi.setSystemTime(new Date(2027, 0, day, 8))
    // Makes the composable read the clock again without a new request. Due on the 9th, the
    // deadline has no row that day and is overdue on the 10th.
    document.dispatchEvent(new Event('visibilitychange'))
    return lists.nowItems.value.map(({ meta }) => meta)
  }
  expect(rowsOn(9)).toEqual([])
  expect(rowsOn(10)).toEqual([expect.stringContaining('Seit gestern überfällig')])
})
