/*
 * Checks when the calendar store asks the server, which answers it keeps as its window, and whom
 * the device's copy serves. A spied API answers with two fixed entries, and the clock starts two
 * minutes before midnight on 12 March, so the window of seven days either side runs from 5 to 19
 * March.
 */
import type { CalendarRange } from '@vandrel/shared/wire/calendar'
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { calendarApi } from '@/api/tables/calendarApi'
import { entryOf, rangeOf } from '@/testing/calendar'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { sessionOf } from '@/testing/sessions'
import { useCalendarStore } from '.'
import { useAuthStore } from '../auth'

const ENTRIES = [entryOf('Montage', '2026-03-12T08:00'), entryOf('Messe', '2026-03-17', '2026-03-19')]

/**
 * A second call in one test acts as a restart: the new Pinia holds nothing, so the window can only
 * come from the device.
 */
async function startApp(user = 'anna') {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  await auth.init()
  if (auth.user?.id !== sessionOf(user).user.id) await auth.finishLogin(sessionOf(user))
  return useCalendarStore()
}

const serve = () =>
  vi.spyOn(calendarApi, 'range').mockImplementation(async (from, to) => rangeOf(from, to, ENTRIES))

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-12T23:58:00') })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// The second step is 59 s after the first answer, so still fresh; the third is 110 s after it. The
// last comes only 15 s after a load, but midnight has moved the window's start to 6 March.
it('warms up once for all callers, and again after a minute or at midnight', async () => {
  const server = serve()
  const calendar = await startApp()
  const askedFrom = async (time: string) => {
    vi.setSystemTime(new Date(time))
    await Promise.all([calendar.warm(), calendar.warm()])
    // Emptying the calls lets each step see its own requests alone.
    return server.mock.calls.splice(0).map(([from]) => from)
  }
  expect(await askedFrom('2026-03-12T23:58:00')).toEqual(['2026-03-05'])
  expect(await askedFrom('2026-03-12T23:58:59')).toEqual([])
  expect(await askedFrom('2026-03-12T23:59:50')).toEqual(['2026-03-05'])
  expect(await askedFrom('2026-03-13T00:00:05')).toEqual(['2026-03-06'])
})

it('keeps only an answer that covers the window, and hands out parts of it', async () => {
  serve()
  const calendar = await startApp()
  // Lacks 5 to 8 and 16 to 19 March, so nothing can be cut from it.
  await calendar.range('2026-03-09', '2026-03-15')
  expect(calendar.window).toBeNull()

  await calendar.range('2026-02-23', '2026-04-05')
  expect(calendar.window).toMatchObject({ from: '2026-03-05', to: '2026-03-19' })
  expect(await calendar.peek('2026-03-18', '2026-03-19')).toMatchObject({
    items: [{ title: 'Messe' }],
    sources: [{ count: 1 }],
  })
  expect(await calendar.peek('2026-03-18', '2026-03-20')).toBeNull()
})

it('has the window after a restart without network, for its owner alone', async () => {
  const server = serve()
  await (await startApp()).warm()
  // The store doesn't wait for its copy to be saved.
  await flushPromises()
  server.mockRejectedValue(noNetwork())
  // The window should now start on 6 March, so warm does ask and fails; the copy from 5 March
  // stays.
  vi.setSystemTime(new Date('2026-03-13T08:00'))

  const calendar = await startApp()
  await calendar.warm()
  expect((await calendar.peek('2026-03-12', '2026-03-12'))?.items).toHaveLength(1)

  await useAuthStore().finishLogin(sessionOf('ben'))
  expect(await calendar.peek('2026-03-12', '2026-03-12')).toBeNull()
})

it('stays empty after a reset, though an answer was under way', async () => {
  const server = serve()
  const calendar = await startApp()
  await calendar.warm()
  const late = lateAnswer<CalendarRange>()
  server.mockReturnValue(late.promise)
  // Covers the window, so it would be kept if reset didn't raise the generation.
  const asking = calendar.range('2026-03-01', '2026-03-31')

  await calendar.reset()
  late.give(rangeOf('2026-03-01', '2026-03-31', ENTRIES))
  await asking
  await flushPromises()
  expect(await calendar.peek('2026-03-12', '2026-03-12')).toBeNull()
})

it('shows what was just entered, also when an answer from before comes last', async () => {
  const server = serve()
  const calendar = await startApp()
  const before = lateAnswer<CalendarRange>()
  server.mockReturnValueOnce(before.promise)
  // Sent first, so it takes the late answer; renew is ask 2, and ask 1 may no longer replace what
  // that brought.
  const slow = calendar.range('2026-03-01', '2026-03-31')
  await calendar.renew()
  before.give(rangeOf('2026-03-01', '2026-03-31', []))
  await slow
  expect((await calendar.peek('2026-03-12', '2026-03-12'))?.items).toHaveLength(1)
})
