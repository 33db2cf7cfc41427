import { addDays, todayIso } from '@vandrel/shared'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { afterAll, expect, it, vi } from 'vitest'
import { startTestServer } from '../testing/startTestServer'

afterAll(() => void vi.useRealTimers())

it('reminds the owner of a deadline when it is near and on its day, and leads to where it can be finished', async () => {
  const server = await startTestServer()
  const as = async (person: 'owner' | 'member', method: string, path: string, body?: object) =>
    (await (await server.callerFor(person))(method, path, body)).body
  const heardBy = async (person: 'owner' | 'member', title: string) =>
    (await as(person, 'GET', '/notifications')).items
      .filter(({ body }: NotificationItem) => body === title)
      .map(({ href }: NotificationItem) => href)

  const [near, far] = [addDays(todayIso(), 2), addDays(todayIso(), 10)]
  await as('member', 'POST', '/deadlines', { title: 'Bald', dueDate: near })
  const { id } = await as('member', 'POST', '/deadlines', { title: 'Später', dueDate: far })
  await server.restart()
  expect([await heardBy('member', 'Bald'), await heardBy('member', 'Später')]).toEqual([[], []])

  const href = `/heute?frist=${id}`
  for (const [daysLeft, reminders] of [
    [3, 1],
    [2, 1],
    [0, 2],
  ] as const) {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(far, -daysLeft)}T10:00`) })
    await server.restart()
    expect(await heardBy('member', 'Später')).toEqual(Array(reminders).fill(href))
  }
  expect(await heardBy('owner', 'Später')).toEqual([])
  await server.stop()
})
