/*
 * Checks which entries `useCalendarRange` shows, and which age it reports, when answers come late,
 * fail or are older than what the device holds; also how `useCalendarPeriod` follows the date and
 * reads the address. Each test mounts the composables on the calendar's route and reads their refs
 * from `state`. Server answers are queued beforehand and used up in the order of the requests, so
 * every load must find its own.
 */
import type { CalendarRange } from '@vandrel/shared/wire/calendar'
import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { shallowRef } from 'vue'
import { ApiError } from '@/api/errors'
import { calendarApi } from '@/api/tables/calendarApi'
import { KEPT_AT } from '@/platform/workerLists'
import { useCalendarStore } from '@/stores/calendar'
import type { DayRange } from '@/stores/calendar/entryDays'
import { entryOf, rangeOf } from '@/testing/calendar'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountAt } from '@/testing/mountAt'
import { useCalendarPeriod } from './useCalendarPeriod'
import { useCalendarRange } from './useCalendarRange'

it('shows the days of the last step, in whatever order the answers come', async () => {
  const answers = [0, 1, 2].map(() => lateAnswer<CalendarRange>())
  const server = vi.spyOn(calendarApi, 'range')
  onTestFinished(() => server.mockRestore())
  // The first promise goes to the immediate load on mounting, the next two to the steps, so
  // `answers[1]` belongs to 2 March.
  for (const { promise } of answers) server.mockReturnValueOnce(promise)
  const { state } = await mountAt('kalender', 'ansicht=tag&ab=2021-03-01', () => {
    const period = useCalendarPeriod()
    return { ...period, ...useCalendarRange(() => period.days.value) }
  })
  const answer = (index: number, day: string) => (answers[index]!.give(rangeOf(day, day)), flushPromises())
  const step = () => (state.step(1), flushPromises())

  await answer(0, '2021-03-01')
  await step()
  await step()
  // Neither step has an answer yet: the first day's entries stay, and `loading` tells that they
  // aren't the wanted ones.
  expect([state.range.value?.from, state.loading.value]).toEqual(['2021-03-01', true])

  await answer(2, '2021-03-03')
  // The overtaken answer comes last. `isCurrent` is false for it, so it may neither replace 3
  // March nor touch `loading`.
  await answer(1, '2021-03-02')
  expect([state.range.value?.from, state.loading.value]).toEqual(['2021-03-03', false])
})

it('goes on with the days where it is left open, unless others were chosen', async () => {
  // A Friday. Its week starts on Monday 4 January, and three days later the next one begins on the
  // 11th.
  vi.useFakeTimers({ now: new Date('2027-01-08T16:30') })
  onTestFinished(() => void vi.useRealTimers())
  const daysAt = async (query: string) => (await mountAt('kalender', query, useCalendarPeriod)).state
  const [left, chosen] = [await daysAt(''), await daysAt('ab=2027-01-05')]
  expect(left.days.value.from).toBe('2027-01-04')
  await vi.advanceTimersByTimeAsync(3 * 24 * 3_600_000)
  expect([left.days.value.from, chosen.anchor.value]).toEqual(['2027-01-11', '2027-01-05'])
})

it('keeps days far from today when they can’t be loaded anew, and tells how old they are', async () => {
  // Only `Date` is faked: the test needs to set the hour, while real timers keep `flushPromises`
  // working.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-12T08:00') })
  onTestFinished(() => void vi.useRealTimers())
  const server = vi.spyOn(calendarApi, 'range').mockResolvedValueOnce(rangeOf('2021-03-01', '2021-03-01'))
  onTestFinished(() => server.mockRestore())
  const day = { from: '2021-03-01', to: '2021-03-01' }
  const { state } = await mountAt('kalender', '', () => useCalendarRange(() => day))
  await flushPromises()
  expect(state.oldSince.value).toBeNull()

  vi.setSystemTime(new Date('2026-03-12T11:00'))
  server.mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz.'))
  await state.load()
  // A failed load with something to show is no error for the user; the age in `oldSince` takes the
  // place of the message.
  expect([state.range.value?.from, state.error.value]).toEqual([day.from, null])
  // The age is the time of the last good answer, 08:00, not that of the failed attempt at 11:00.
  expect(state.oldSince.value).toBe(new Date('2026-03-12T08:00').getTime())

  server.mockResolvedValueOnce(rangeOf(day.from, day.to))
  await state.load()
  expect(state.oldSince.value).toBeNull()
})

it('shows without network the newest that the device knows of a day, not how it was last opened', async () => {
  const opened = new Date('2026-03-12T08:00').getTime()
  vi.useFakeTimers({ toFake: ['Date'], now: opened + 3_600_000 })
  const server = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => {
    vi.useRealTimers()
    server.mockRestore()
  })
  const answerWith = (start: string, headers = {}) =>
    server.mockResolvedValueOnce(
      Response.json(rangeOf('2026-01-01', '2026-12-31', [entryOf('Termin', start)]), { headers }),
    )
  // While this is null, `load` returns before it asks for anything, which leaves the first queued
  // answer to `renew`.
  const wanted = shallowRef<DayRange | null>(null)
  const { state } = await mountAt('kalender', '', () => {
    const { renew } = useCalendarStore()
    return { renew, ...useCalendarRange(() => wanted.value) }
  })
  answerWith('2026-03-13T13:30')
  await state.renew()

  // Three times matter here: the day's own answer was kept at 08:00, the device's stock was
  // renewed at 09:00, and it is now 10:00. As 08:00 is not later than 09:00, the stock's 13:30
  // entry stays and `oldSince` says 09:00.
  vi.setSystemTime(opened + 7_200_000)
  answerWith('2026-03-13T09:00', { [KEPT_AT]: `${opened}` })
  wanted.value = { from: '2026-03-13', to: '2026-03-13' }
  // `oldSince` is set only after the answer has been weighed; looking at `range` sooner would
  // prove nothing about that choice.
  await vi.waitUntil(() => state.oldSince.value)
  expect(state.range.value?.items[0]?.start).toBe('2026-03-13T13:30')
  expect(state.oldSince.value).toBe(opened + 3_600_000)
})

// The first is no date at all; the second has the right shape but names a day that February lacks.
it.each(['morgen', '2026-02-30'])('takes "%s" in the address for today', async (ab) => {
  const { state } = await mountAt('kalender', `ab=${ab}`, useCalendarPeriod)
  expect(state.anchor.value).toBe(state.today.value)
})
