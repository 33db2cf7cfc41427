/*
 * Checks through a running test server who hears of a deadline, on which day and hour, and in
 * which words. Each test starts its own server, writes deadlines or uploads bills as one person,
 * and reads back notifications or lists as that person or another. Where time must pass, the test
 * moves the faked clock and restarts the server before it looks, and relies on that restart to
 * bring on the next round of reminders. The clock is the state that tests share, so it is set back
 * after each of them.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import { afterEach, expect, it, vi } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer } from '../testing/startTestServer'

// Runs after a failed test too; otherwise the next one would count its days from a faked date.
afterEach(() => void vi.useRealTimers())

it('reminds the owner of a deadline when it is near and on its day, and leads to where it can be finished', async () => {
  const server = await startTestServer()
  // Asks for a caller on every call, so that none from before a restart or a jump of the clock is
  // used again.
  const as = async (person: 'owner' | 'member', method: string, path: string, body?: object) =>
    (await (await server.callerFor(person))(method, path, body)).body
  // Gives the links of the matching notifications, so one comparison checks both their number and
  // where they lead. The body must equal the title: a reminder with a project or a reason added
  // would not count.
  const heardBy = async (person: 'owner' | 'member', title: string) =>
    (await as(person, 'GET', '/notifications')).items
      .filter(({ body }: NotificationItem) => body === title)
      .map(({ href }: NotificationItem) => href)

  // Two days ahead already lies within the three of DAYS_AHEAD, so addOwnDeadline notes that
  // reminder as given. Ten days ahead there is none to note yet. Neither may be heard after the
  // restart.
  const [near, far] = [addDays(todayIso(), 2), addDays(todayIso(), 10)]
  await as('member', 'POST', '/deadlines', { title: 'Bald', dueDate: near })
  const { id } = await as('member', 'POST', '/deadlines', { title: 'Später', dueDate: far })
  await server.restart()
  expect([await heardBy('member', 'Bald'), await heardBy('member', 'Später')]).toEqual([[], []])

  const href = `/heute?frist=${id}`
  // Three days left brings the first reminder; with two left its name is still "ahead", so nothing
  // is added. On the day the name changes, but at 00:01 it is held back until seven, because the
  // title tells no hour.
  for (const [daysLeft, time, reminders] of [
    [3, '10:00', 1],
    [2, '10:00', 1],
    [0, '00:01', 1],
    [0, '07:00', 2],
  ] as const) {
    // Timers stay real, so that the server's own waiting goes on. A time without a zone is read as
    // local, which is also how the reminders read the hour.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(far, -daysLeft)}T${time}`) })
    await server.restart()
    expect(await heardBy('member', 'Später')).toEqual(Array(reminders).fill(href))
  }
  expect(await heardBy('owner', 'Später')).toEqual([])
  await server.stop()
})

it('reminds at the hour that a deadline tells, also of one that was written down on its day', async () => {
  // Past seven, so the early morning holds nothing back. Written on their day, the deadlines have
  // their reminder for "today" noted at once, and what can still follow is the one for the hour.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-03-05T07:10') })
  const server = await startTestServer()
  // The hours read from these are 14:00, 09:30 and 16:15. "Raum 14" has neither "Uhr" nor minutes
  // after a colon, so it tells none.
  const titles = ['Hansen anrufen, 14 Uhr', 'Um 9.30 Uhr zum Stall', 'Hufschmied, 16:15', 'Raum 14']
  const member = await server.callerFor('member')
  for (const title of titles) await member('POST', '/deadlines', { title, dueDate: '2031-03-05' })
  const heardAt = async (time: string) => {
    vi.setSystemTime(new Date(`2031-03-05T${time}`))
    await server.restart()
    const { items } = (await (await server.callerFor('member'))('GET', '/notifications')).body
    return items.map(({ body }: NotificationItem) => body).filter((body: string) => titles.includes(body))
  }
  // One minute early: "09:30" is still greater than "09:29" when compared as text, which works
  // because the hour is padded to two digits.
  expect(await heardAt('09:29')).toEqual([])
  // Earlier reminders stay in the list, so each check expects the former ones as well. The first
  // two titles are in alphabetical order already, the first three are not.
  expect((await heardAt('14:00')).sort()).toEqual(titles.slice(0, 2))
  expect((await heardAt('16:15')).sort()).toEqual(titles.slice(0, 3).sort())
  // Nothing new by evening: the title without an hour keeps the name "today", which was noted when
  // it was written.
  expect(await heardAt('18:00')).toHaveLength(3)
  await server.stop()
})

it('reminds the one person of a private space also of what nobody was given', async () => {
  const server = await startTestServer()
  const account = { email: 'vera@post.example', password: 'Hobelbank-2026' }
  await server.call('POST', '/auth/signup', {
    ...account,
    kind: 'privat',
    name: 'Vera Lang',
    acceptTerms: true,
  })
  const asVera = async (method: string, path: string, body?: object) => {
    const { token } = await server.login(account.email, account.password)
    return (await server.call(method, path, body, token)).body
  }
  const title = 'Kündigen: Handyvertrag'
  const { id } = await asVera('POST', '/deadlines', { title, dueDate: addDays(todayIso(), 10) })
  // Without an owner reminderFor names no reminder, so this one depends on remindOfDeadlines
  // putting in the one person of the space.
  await asVera('PUT', `/deadlines/${id}/owner`, { ownerId: null })
  // The new time is worked out before the clock is faked, so it counts from the real day and
  // leaves two of the ten days.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(todayIso(), 8)}T10:00`) })
  await server.restart()
  const { items } = await asVera('GET', '/notifications')
  expect(items.filter(({ body }: NotificationItem) => body === title)).toHaveLength(1)
  await server.stop()
})

it('tells a colleague of a deadline that is given to them weeks ahead, and when it is theirs no more', async () => {
  const server = await startTestServer()
  const [owner, member] = await Promise.all([server.callerFor('owner'), server.callerFor('member')])
  // The member's id, named after the field that the request takes.
  const ownerId = (await member('GET', '/auth/me')).body.user.id
  // Twenty days is too far off for a reminder, so whatever is heard comes from the handing over.
  const details = { title: 'Einspruch', dueDate: addDays(todayIso(), 20) }
  const { id } = (await owner('POST', '/deadlines', details)).body
  // The second press changes no owner and must not tell the member again.
  for (let press = 0; press < 2; press++) await owner('PUT', `/deadlines/${id}/owner`, { ownerId })
  await owner('PUT', `/deadlines/${id}/owner`, { ownerId: null })
  const told = (await member('GET', '/notifications')).body.items.filter(
    ({ body }: NotificationItem) => body === details.title,
  )
  // The newest comes first, so the taking away stands before the giving.
  expect(told.map(({ title }: NotificationItem) => title)).toEqual([
    'Miriam Kessler hat Dir eine Frist abgenommen',
    'Miriam Kessler gibt Dir eine Frist',
  ])
  await server.stop()
})

it('shows a reminder of no paper or project only to whom it concerns, and gives no deadline to who may not see it', async () => {
  const server = await startTestServer()
  const [owner, admin, member] = await Promise.all([
    server.callerFor('owner'),
    server.callerFor('admin'),
    server.callerFor('member'),
  ])
  const memberId = (await member('GET', '/auth/me')).body.user.id
  const give = (id: string) => owner('PUT', `/deadlines/${id}/owner`, { ownerId: memberId })
  const add = async (details: object) =>
    (await owner('POST', '/deadlines', { title: 'Kündigung', dueDate: todayIso(), ...details })).body.id
  const seenBy = async (person: typeof owner, id: string) =>
    (await person('GET', '/deadlines')).body.some((one: { id: string }) => one.id === id)

  const offices = await add({})
  expect([await seenBy(admin, offices), await seenBy(member, offices)]).toEqual([true, true])
  // With neither paper nor project it is seen by its writer alone, not even by an admin, until it
  // is given to somebody.
  const own = await add({ kind: 'reminder' })
  expect([await seenBy(owner, own), await seenBy(admin, own), await seenBy(member, own)]).toEqual([
    true,
    false,
    false,
  ])
  expect((await give(own)).status).toBe(200)
  expect([await seenBy(owner, own), await seenBy(admin, own), await seenBy(member, own)]).toEqual([
    true,
    false,
    true,
  ])

  const [{ id: caseId }] = (await owner('GET', '/cases')).body
  const ofProject = await add({ caseId })
  const folder = (await owner('GET', '/folders')).body.find(
    (one: { caseId: string }) => one.caseId === caseId,
  )
  // The folder's rights decide who sees the project's deadlines. Closed to the member, it makes
  // the giving fail with 422.
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
  expect((await give(ofProject)).status).toBe(422)

  // Closed to its owner later, it is nobody's, and reminds those who still see it.
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'inherit' })
  expect((await give(ofProject)).body.owner.id).toBe(memberId)
  await owner('PUT', `/folders/${folder.id}/rights`, { mode: 'admins' })
  const listed = (await owner('GET', '/deadlines')).body.find(({ id }: { id: string }) => id === ofProject)
  // The list shows no owner, yet the stored id remains: whomToRemind needs it to name the person
  // in the reason below.
  expect(listed.owner).toBeNull()
  await server.restart()
  const heard = (await owner('GET', '/notifications')).body.items.map(({ body }: NotificationItem) => body)
  expect(heard).toContainEqual(
    expect.stringMatching(/^Kündigung · .* · Jonas Brand sieht diese Frist nicht mehr$/),
  )

  // It outlasts whoever wrote it down.
  const { id: theirs } = (await member('POST', '/deadlines', { title: 'Prüfung', dueDate: todayIso() })).body
  await admin('DELETE', `/members/${memberId}`)
  expect(await seenBy(admin, theirs)).toBe(true)
  await server.stop()
})

it('reminds also the stand-in of an owner who is away on the day', async () => {
  // Ten o'clock, so that a run in the early morning does not hold the reminder back.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${todayIso()}T10:00`) })
  const server = await startTestServer()
  const [owner, admin, member] = await Promise.all([
    server.callerFor('owner'),
    server.callerFor('admin'),
    server.callerFor('member'),
  ])
  const [userId, substituteId] = await Promise.all(
    [admin, member].map(async (as) => (await as('GET', '/auth/me')).body.user.id),
  )
  // The week holds working days whenever it begins, and ends before her next leave.
  const [start, dueDate, end] = [todayIso(), addDays(todayIso(), 2), addDays(todayIso(), 6)]
  await owner('POST', '/absences', { kind: 'vacation', start, end, userId, substituteId, approveNow: true })
  const { id } = (await owner('POST', '/deadlines', { title: 'Replik', dueDate })).body
  // The name of a reminder holds the owner's id, so the one noted for the writer does not count
  // for the new owner, although two days are left.
  await owner('PUT', `/deadlines/${id}/owner`, { ownerId: userId })
  await server.restart()
  const heard = async (as: typeof owner) =>
    (await as('GET', '/notifications')).body.items.map(({ body }: NotificationItem) => body)
  expect(await heard(admin)).toContain('Replik')
  expect(await heard(member)).toContain('Replik · in Vertretung für Leyla Demir')
  await server.stop()
})

it('asks to use a discount only while it lasts, also once its misread day was corrected', async () => {
  const server = await startTestServer()
  const owner = await archiveOf(server, 'owner')
  const lines = ['Glas Mayr GmbH', 'Rechnung Nr. GM-9', 'Datum: 01.03.2026', '2 % Skonto bis 08.03.2026']
  const { id, facts } = await owner.upload([...lines, 'Brutto 119,00'].join('\n'))
  const isAsked = async () =>
    (await owner.get('/deadlines')).some((one: Deadline) => one.kind === 'skonto' && one.document?.id === id)
  // The discount's printed day must lie behind the day of the run. The fact is kept all the same,
  // and is corrected below.
  expect(await isAsked()).toBe(false)

  const lastDay = addDays(todayIso(), 5)
  const { id: factId } = facts.find(({ key }) => key === 'skonto_date')!
  await owner.call('PATCH', `/facts/${factId}`, { valueText: lastDay })
  expect(await isAsked()).toBe(true)
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(lastDay, 1)}T10:00`) })
  await server.restart()
  expect(await isAsked()).toBe(false)
  await server.stop()
})

it('calls no bill overdue that is debited, until somebody opens it again because the money came back', async () => {
  const server = await startTestServer()
  const dueDate = addDays(todayIso(), 1)
  const bill = `Allrisk AG\nRechnung Nr. AR-12\nGesamtbetrag 59,44 €\nFällig am ${formatIsoDate(dueDate)}.`
  const { upload } = await archiveOf(server, 'owner')
  const { id, deadlines } = await upload(`${bill}\nZahlungsart: SEPA-Lastschrift`)
  // Looks three days after the due date, at whether the bill is tagged as paid and at the status
  // of its first deadline.
  const stateLater = async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${addDays(dueDate, 3)}T10:00`) })
    await server.restart()
    const { tags, deadlines: now } = await (await archiveOf(server, 'owner')).get(`/documents/${id}`)
    return [tags.includes('bezahlt'), now[0].status]
  }
  expect(deadlines).toMatchObject([{ status: 'open' }])
  // The deadline is closed, but the bill is not tagged as paid.
  expect(await stateLater()).toEqual([false, 'done'])
  const owner = await server.callerFor('owner')
  // Same sender and number, so it is about the same debt, but it says nothing of a debit and its
  // own deadline stays open.
  const reminder = await (
    await archiveOf(server, 'owner')
  ).upload('Allrisk AG\n1. Mahnung\nRechnung Nr. AR-12\nGesamtbetrag 59,44 €\nFällig am 05.01.2041.')
  expect(reminder.deadlines).toMatchObject([{ status: 'open', amount: 59.44 }])
  await owner('PATCH', `/deadlines/${deadlines[0]!.id}`, { status: 'open' })
  // Another round at the same faked time must not close again what was opened by hand.
  expect(await stateLater()).toEqual([false, 'open'])
  await server.stop()
})
