/*
 * Plays through one working day against a test server: every listed deadline is done, the day is
 * confirmed with nothing open, and one deadline is then reopened. The reminder has to stay silent
 * while the confirmation still holds, and to appear once it doesn't. Each restart makes the server
 * look at its reminders again at the faked time.
 */
import type { OutgoingCheckDay } from '@vandrel/shared/wire/law'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { afterAll, expect, it, vi } from 'vitest'
import { startTestServer } from '../testing/startTestServer'

afterAll(() => void vi.useRealTimers())

it('reminds of a day that was confirmed early once something of it is open again', async () => {
  const day = '2026-03-11' // a Wednesday
  // Only `Date` is faked; timers stay real, so the server's own waiting still works.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T09:00`) })
  const server = await startTestServer()
  const lawyer = await server.callerFor('lawyer')
  const step = (id: string, action: string, body: object) =>
    lawyer('POST', `/kanzlei/fristen/${id}/${action}`, body)
  const reminders = async () =>
    (await lawyer('GET', '/notifications')).body.items
      .map(({ title }: NotificationItem) => title)
      .filter((title: string) => title.startsWith('Ausgangskontrolle'))

  const { items }: OutgoingCheckDay = (await lawyer('GET', `/kanzlei/ausgangskontrolle?day=${day}`)).body
  for (const { deadline } of items)
    await step(deadline.id, 'erledigen', { proofKind: 'bea', proofDocumentId: null, note: 'Per beA' })
  const confirmed = await lawyer('POST', '/kanzlei/ausgangskontrolle', { day })
  expect(confirmed.body).toMatchObject({ open: 0, checks: [{ openCount: 0 }] })

  // Past 16:30, the time that holds while the firm has saved no settings.
  vi.setSystemTime(new Date(`${day}T17:00`))
  await server.restart()
  expect(await reminders()).toEqual([])
  await step(items[0]!.deadline.id, 'wiederoeffnen', { reason: 'Doch nicht versandt' })
  await server.restart()
  expect(await reminders()).toEqual(['Ausgangskontrolle: Heute ist noch etwas offen'])
  await server.stop()
})
