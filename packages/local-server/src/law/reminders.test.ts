/*
 * Follows one deadline without an owner from its entry to its last day, restarting the server on
 * each day to let the reminders run. Both lawyers have to hear of it, the clerk who entered it
 * doesn't, and a second run on the same day adds nothing.
 */
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { expect, it, onTestFinished, vi } from 'vitest'
import { startTestServer } from '../testing/startTestServer'

it('reminds the lawyers of a deadline on its Vorfrist and on its last day, once each', async () => {
  const setDay = (day: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T09:00`) })
  setDay('2026-03-02')
  const server = await startTestServer()
  // Registered at once, so the clock and the server are put back even if an expectation fails.
  onTestFinished(async () => {
    vi.useRealTimers()
    await server.stop()
  })
  const clerk = await server.callerFor('lawClerk')
  const [{ id: caseId }] = (await clerk('GET', '/cases')).body
  const title = 'Einspruch für Frau Kaya'
  await clerk('POST', '/kanzlei/fristen', {
    ...{ ruleId: 'einspruch_vu', triggerKind: 'zustellung', triggerDate: '2026-03-02', caseId, title },
    ...{
      verkuendungDate: null,
      abroad: false,
      customOffset: null,
      dueDateOverride: null,
      overrideReason: null,
    },
  })
  const heardOn = async (day: string) => {
    setDay(day)
    await server.restart()
    const heard = async (person: 'lawyer' | 'secondLawyer' | 'lawClerk') =>
      (await (await server.callerFor(person))('GET', '/notifications')).body.items
        .filter(({ body }: NotificationItem) => body?.startsWith(title))
        .map((item: NotificationItem) => item.title)
    return Promise.all([heard('lawyer'), heard('secondLawyer'), heard('lawClerk')])
  }
  // Two weeks from 2 March end on Monday the 16th; the Vorfrist lies 4 days earlier, on Thursday
  // the 12th.
  const first = ['Vorfrist heute, Fristende 16.03.2026']
  expect(await heardOn('2026-03-12')).toEqual([first, first, []])
  const both = ['Frist heute', ...first]
  expect(await heardOn('2026-03-16')).toEqual([both, both, []])
  // The same day again: the mark for this deadline and day has outlived the restart.
  expect(await heardOn('2026-03-16')).toEqual([both, both, []])
}, 90_000)
