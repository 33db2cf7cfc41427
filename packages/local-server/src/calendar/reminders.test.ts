/*
 * Follows one weekly series through creation, a move and deletion, and checks which reminders four
 * people have received at each moment. The clock is faked and the server restarted at every step,
 * so reminders come from what was stored and not from a running timer.
 */
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { expect, it, onTestFinished, vi } from 'vitest'
import { startTestServer, type DemoCaller } from '../testing/startTestServer'

it('reminds everybody in whose calendar an appointment stands, once of each time, and anew when it was moved', async () => {
  // Only Date is faked; real timers go on running for the server and its requests.
  const setClock = (time: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) })
  setClock('2031-03-10T08:00')
  const server = await startTestServer()
  onTestFinished(async () => {
    vi.useRealTimers()
    await server.stop()
  })
  const as = async (person: DemoCaller, method: string, path: string, body?: object) =>
    (await (await server.callerFor(person))(method, path, body)).body
  /** What each has heard by then, from a server that slept until that time. */
  async function heardAt(time: string) {
    setClock(time)
    await server.restart()
    // Creating and moving an event sends notices of their own, so only those titled "Erinnerung"
    // count.
    const heard = async (person: DemoCaller) =>
      (await as(person, 'GET', '/notifications')).items
        .filter(({ title }: NotificationItem) => title === 'Erinnerung')
        .map(({ body }: NotificationItem) => body)
    return Promise.all((['owner', 'member', 'admin', 'guest'] as const).map(heard))
  }

  const event = await as('owner', 'POST', '/calendar/events', {
    ...{ title: 'Bauherrentreff', allDay: false, start: '2031-03-03T09:00', end: '2031-03-03T10:00' },
    ...{ recurrence: 'weekly', attendees: ['Jonas', 'Frau Seidel'], reminderMinutes: 10 },
  })
  // Ten minutes ahead means 08:50. At 08:49 nothing is due, at 09:02 the reminder comes late but
  // before the end at 10:00, and at 09:03 it is not repeated.
  const first = 'Bauherrentreff · 10.03.2031, 09:00 Uhr'
  expect(await heardAt('2031-03-10T08:49')).toEqual([[], [], [], []])
  expect(await heardAt('2031-03-10T09:02')).toEqual([[first], [first], [], []])
  expect(await heardAt('2031-03-10T09:03')).toEqual([[first], [first], [], []])

  // The new start makes a new key for the same day, so a second reminder falls due at 13:50. The
  // lists run from newest to oldest.
  await as('owner', 'PATCH', `/calendar/events/${event.id}`, {
    ...event,
    ...{ start: '2031-03-03T14:00', end: '2031-03-03T15:00' },
  })
  const moved = 'Bauherrentreff · 10.03.2031, 14:00 Uhr'
  expect(await heardAt('2031-03-10T13:55')).toEqual([[moved, first], [moved, first], [], []])
  const next = 'Bauherrentreff · 17.03.2031, 14:00 Uhr'
  expect((await heardAt('2031-03-17T13:55'))[1]).toEqual([next, moved, first])

  // Deleting stops further reminders but leaves the delivered ones.
  await as('owner', 'DELETE', `/calendar/events/${event.id}`)
  expect((await heardAt('2031-03-24T13:55'))[1]).toEqual([next, moved, first])
})
