/*
 * Exercises the task routes end to end on a started test server, together with the to-dos,
 * absences, documents and notifications they touch. All tests share one server and its data and
 * run in order, so they compare counts before and after, or look for titles and ids of their own.
 * `call` acts as the owner, while `callerFor` gives a caller with another role. Leave that a test
 * books is cancelled at its end where it would otherwise redirect later tasks.
 */
import { randomUUID } from 'node:crypto'
import { addDays, todayIso } from '@vandrel/shared'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import type { Task } from '@vandrel/shared/wire/tasks'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('owner')
})
// One test fakes the clock; without this the tests after it would run on the wrong day.
afterEach(() => vi.useRealTimers())
afterAll(() => server.stop())

/**
 * Gives only the body, so tests that check an HTTP status go through `server.call` instead.
 */
const call = async (method: string, path: string, body?: unknown) =>
  (await server.call(method, path, body, token)).body
const countTasks = () => call('GET', '/tasks/count')

it('files a paper when its question is answered, and counts one task less', async () => {
  const before = await countTasks()
  const task = (await call('GET', '/tasks')).find(({ kind }: { kind: string }) => kind === 'review')
  const act = (actionId: string) => call('POST', `/tasks/${task.id}/action`, { actionId })
  expect((await act('snooze')).status).toBe('snoozed') // which leaves it to be done by a colleague
  expect((await act('confirm')).status).toBe('done')

  expect((await call('GET', `/documents/${task.document.id}`)).status).toBe('filed')
  // Both numbers fall by one: the task has left the open work, and the filed paper no longer has
  // the status `needs_review`.
  expect(await countTasks()).toEqual({ open: before.open - 1, needsReview: before.needsReview - 1 })
  // The task is finished by now, so a second confirmation meets the 409 and does not file again.
  const late = await server.call('POST', `/tasks/${task.id}/action`, { actionId: 'confirm' }, token)
  expect(late.status).toBe(409)
})

it('puts a task off only for whoever wants it later, when it waits for everybody', async () => {
  const [member, admin] = [await server.callerFor('member'), await server.callerFor('admin')]
  const open = async (by: typeof member) => (await by('GET', '/tasks')).body
  const seenByMember = (await open(member)).map(({ id }: { id: string }) => id)
  // Takes a task that both people see and that offers snoozing, since one assigned to a single
  // person could not show the difference.
  const isPutOff = ({ id, actions }: { id: string; actions: { id: string }[] }) =>
    seenByMember.includes(id) && actions.some((action) => action.id === 'snooze')
  const { id } = (await open(admin)).find(isPutOff)
  const seen = async () =>
    Promise.all([member, admin].map(async (by) => JSON.stringify(await open(by)).includes(id)))
  await member('POST', `/tasks/${id}/action`, { actionId: 'snooze' })
  expect(await seen()).toEqual([false, true])
  // The second postponement must keep the first person on the list, or the task would come back to
  // the member here.
  await admin('POST', `/tasks/${id}/action`, { actionId: 'snooze' })
  expect(await seen()).toEqual([false, false])
})

it('brings a task that was put off back the next day, and within the day on which it is due, and says so', async () => {
  const find = async () =>
    (await call('GET', '/tasks')).find(({ title }: Task) => title.startsWith('Frau Hofer'))
  // The demo sets this task due tomorrow, so the first postponement lasts until midnight and the
  // second, made on the due day itself, takes the short path.
  const { id, dueDate } = await find()
  const isShownAt = async (day: string, time: string) => {
    // Only `Date` is faked; real timers keep running, so calls to the server can still finish.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T${time}`) })
    return !!(await find())
  }
  const putOff = () => call('POST', `/tasks/${id}/action`, { actionId: 'snooze' })

  await putOff()
  expect(await find()).toBeUndefined()
  expect(await isShownAt(dueDate, '08:00')).toBe(true)
  await putOff()
  // Put off at 08:00 on its due day, it returns three hours later at 11:00: hidden at 10:00, shown
  // at 12:00.
  expect([await isShownAt(dueDate, '10:00'), await isShownAt(dueDate, '12:00')]).toEqual([false, true])
  // The clock still stands at 12:00 on the due day. Two starts give the reminder two chances to go
  // out, and the check below allows exactly one.
  for (let start = 0; start < 2; start++) await server.restart()
  const { items } = await call('GET', '/notifications')
  expect(items.filter(({ title }: NotificationItem) => title === 'Erinnerung')).toMatchObject([
    { body: expect.stringContaining('Frau Hofer') },
  ])
})

it('lets an approval only be decided, never just ticked off, and says later that it was refused', async () => {
  const asMember = await server.callerFor('member')
  const { id } = (await asMember('POST', '/tasks/request-approval', { title: 'Neue Säge', amount: 900 })).body
  const act = (actionId: string) => server.call('POST', `/tasks/${id}/action`, { actionId }, token)
  // `done` is a known action, but an approval has to be approved or rejected, hence 422 rather
  // than a closed task.
  expect((await act('done')).status).toBe(422)
  expect((await act('reject')).body.status).toBe('rejected')
  // The message depends on the stored outcome: a rejected task says so, while any other finished
  // one is called done.
  expect((await act('approve')).body.error.message).toBe('Das hat schon jemand abgelehnt.')
})

it('asks nobody to pay what was refused without saying so, until it is approved after all', async () => {
  const { items } = await call('GET', '/documents?limit=200')
  const { id, title } = items.find((one: { title: string }) => one.title.startsWith('Lackwerk Süd 77120'))
  const asMember = await server.callerFor('member')
  // Asks for approval, has the member decide, then reads what the document and the bank page say
  // about paying. The second round gets a new request, because the first is no longer open.
  const decide = async (actionId: string) => {
    const task = await call('POST', `/documents/${id}/request-approval`, {})
    await asMember('POST', `/tasks/${task.id}/action`, { actionId })
    const { deadlines, chips } = await call('GET', `/documents/${id}`)
    const { openItems } = await call('GET', '/bank')
    const item = openItems.find(({ documentId }: { documentId: string }) => documentId === id)
    return [deadlines[0].title, chips.length, item.title]
  }
  const why = 'Freigabe abgelehnt'
  // The refusal shows in the deadline, in the open item and as one more chip; approving afterwards
  // takes all three away.
  expect(await decide('reject')).toEqual([`Bezahlen (${why}): ${title}`, 2, `${title} (${why})`])
  expect(await decide('approve')).toEqual([`Bezahlen: ${title}`, 1, title])
})

it('names the sum of a bill that is to be approved, beside the remark', async () => {
  const { items } = await call('GET', '/documents?limit=200')
  const { id } = items.find((one: { title: string }) => one.title.startsWith('Lackwerk Süd 77120'))
  const task = await call('POST', `/documents/${id}/request-approval`, { note: 'Bis Freitag' })
  // No amount is sent, so the sum must come from the bill itself. `\s` also matches the no-break
  // space that currency formatting may put before the sign.
  expect(task.detail).toMatch(/^689,49\s€ · Bis Freitag$/)
})

it('asks once for an approval that is sent again while it waits', async () => {
  const ask = async (amount: number) =>
    (await call('POST', '/tasks/request-approval', { title: 'Kompressor', amount })).id
  const first = await ask(800)
  // The same title and amount find the waiting request, while 900 changes the detail and so makes
  // a new one.
  expect(await ask(800)).toBe(first)
  expect(await ask(900)).not.toBe(first)
  const asMember = await server.callerFor('member')
  await asMember('POST', `/tasks/${first}/action`, { actionId: 'reject' })
  // The first request has been rejected, so the same words open a fresh one instead of returning
  // the old id.
  expect(await ask(800)).not.toBe(first)
})

it('keeps a request to all who may approve from guests', async () => {
  // No assignee is named, so this waits for everybody who may approve.
  const { id } = await call('POST', '/tasks/request-approval', { title: 'Vorschuss für Jonas', amount: 500 })
  const asked = expect.objectContaining({ id })
  const [asMember, asGuest] = [await server.callerFor('member'), await server.callerFor('guest')]
  expect((await asMember('GET', '/today')).body.needsYou).toContainEqual(asked)
  expect((await asGuest('GET', '/today')).body.needsYou).not.toContainEqual(asked)
})

it('refuses a request to all where nobody else could approve it', async () => {
  // A new firm has only the person who opened it, which leaves no approver besides the one asking.
  const alone = await server.openFirm('Allein', 'allein@example.com')
  const request = { title: 'Neue Säge' }
  expect((await server.call('POST', '/tasks/request-approval', request, alone)).status).toBe(422)
  // The refusal must come before anything is stored.
  expect((await server.call('GET', '/tasks', undefined, alone)).body).toEqual([])
})

it('keeps a to-do that was given to a colleague in view, and asks after it', async () => {
  const asMember = await server.callerFor('member')
  // The balance is read just to learn the member's user id.
  const assigneeId = (await asMember('GET', '/absences/balance')).body.userId
  const { id } = await call('POST', '/todos', { title: 'Leim bestellen', assigneeId, recurrence: 'weekly' })
  // Giver and doer are the same here, so this one must stay out of the delegated list.
  await call('POST', '/todos', { title: 'Selbst fegen' })
  const given = async () =>
    (await call('GET', '/tasks/delegated')).filter(({ title }: { title: string }) => /Leim|fegen/.test(title))
  expect(await given()).toMatchObject([{ id, assignee: { name: 'Jonas Brand' }, followupAt: null }])

  await call('POST', `/tasks/${id}/followup`, {})
  const { title, href } = (await asMember('GET', '/notifications')).body.items[0]
  expect([title, href]).toEqual(['Miriam Kessler fragt nach', '/aufgaben']) // not due, it isn't on „Heute“
  await asMember('PATCH', `/todos/${id}`, { status: 'done' })
  // Ticking off a weekly to-do moves it to its next turn, so it is still open and listed, but the
  // nudge belonged to the turn before.
  expect(await given()).toMatchObject([{ id, followupAt: null }]) // that was last week's
  // With the recurrence removed there is no next turn, so this time it leaves the list for good.
  await asMember('PATCH', `/todos/${id}`, { status: 'done', recurrence: null })
  expect(await given()).toEqual([])
})

it('does a due to-do and decides on leave once, though the answer got lost and it is sent again', async () => {
  const act = async (id: string, actionId: string) => call('POST', `/tasks/${id}/action`, { actionId })
  const { id } = await call('POST', '/todos', { title: 'Müll', dueDate: todayIso(), recurrence: 'daily' })
  // After the first call the to-do is due tomorrow. The second sees a recurring one whose day lies
  // ahead and takes it as done already.
  expect([(await act(id, 'done')).status, (await act(id, 'done')).status]).toEqual(['done', 'done'])
  const open = (await call('GET', '/todos')).items
  // Had the repeat counted, the due day would be two days ahead instead of one.
  expect(open).toContainEqual(expect.objectContaining({ id, dueDate: addDays(todayIso(), 1) }))

  const asMember = await server.callerFor('member')
  const heard = async () => (await asMember('GET', '/notifications')).body.items.length
  const [start, end] = [addDays(todayIso(), 200), addDays(todayIso(), 210)]
  const request = (await asMember('POST', '/absences', { kind: 'vacation', start, end })).body.absence
  const before = await heard()
  // The repeat matches both the status and the name of the person who decided, so it is answered
  // without deciding again.
  expect([(await act(request.id, 'reject')).status, (await act(request.id, 'reject')).status]).toEqual([
    'rejected',
    'rejected',
  ])
  // Two identical calls, yet the member hears of it once.
  expect(await heard()).toBe(before + 1)
  // Approving after a rejection is no repeat of the same decision, so it goes on to the real
  // decision and is refused there.
  expect((await act(request.id, 'approve')).error.message).toBe('Dieser Antrag ist nicht mehr offen.')
})

it('gives what is new for a colleague on leave to their stand-in, who may know of it, and tells all three', async () => {
  const [asAdmin, asMember] = [await server.callerFor('admin'), await server.callerFor('member')]
  const idOf = async (as: typeof asAdmin) => (await as('GET', '/absences/balance')).body.userId
  const [assigneeId, substituteId] = [await idOf(asAdmin), await idOf(asMember)]
  const [start, end] = [todayIso(), addDays(todayIso(), 7)] // before her own leave in the week after next
  const leave = { kind: 'vacation', start, end, userId: assigneeId, substituteId, approveNow: true }
  const { absence } = await call('POST', '/absences', leave)

  const ask = () => call('POST', '/tasks/request-approval', { title: 'Neuer Exzenterschleifer', assigneeId })
  const { id } = await ask()
  expect((await ask()).id).toBe(id) // sent again when the answer got lost
  expect((await asMember('GET', '/tasks')).body).toContainEqual(
    expect.objectContaining({ id, detail: 'in Vertretung für Leyla Demir' }),
  )
  expect((await asMember('POST', `/tasks/${id}/action`, { actionId: 'approve' })).body.status).toBe(
    'approved',
  )

  const todo = await call('POST', '/todos', { title: 'Neue Spannzangen', assigneeId })
  expect(await call('PATCH', `/todos/${todo.id}`, { assigneeId })).toMatchObject({
    assigneeName: 'Jonas Brand',
  })

  const payslip = (await call('GET', '/documents?docType=lohnabrechnung')).items[0]
  const target = { kind: 'user', id: assigneeId }
  const review = await call('POST', `/documents/${payslip.id}/reviews`, { target })
  expect(review.targetName).toBe('Leyla Demir') // Jonas may not see it

  const heard = async (as: typeof asAdmin) =>
    (await as('GET', '/notifications')).body.items
      .filter(({ body }: { body?: string }) => /Exzenterschleifer|Spannzangen/.test(body ?? ''))
      .map(({ title }: { title: string }) => title)
  const instead = 'Jonas Brand übernimmt in Vertretung für Dich'
  // One notice for the approval and one for the to-do; sending either again has added none.
  expect(await heard(asAdmin)).toEqual([instead, instead])
  const toGiver = 'Jonas Brand übernimmt in Vertretung für Leyla Demir'
  // The newest comes first: the to-do, then the decision, then the approval request that started
  // it.
  expect(await heard(await server.callerFor('owner'))).toEqual([
    toGiver,
    'Jonas Brand hat freigegeben',
    toGiver,
  ])
  // Ends the leave, so that later tests do not find this colleague away.
  await call('POST', `/absences/${absence.id}/cancel`, {})
})

it('leaves with a colleague on leave what their stand-in may not read, is away for, too, or what is due after it', async () => {
  const [asAdmin, asMember] = [await server.callerFor('admin'), await server.callerFor('member')]
  const idOf = async (as: typeof asAdmin) => (await as('GET', '/absences/balance')).body.userId
  const [assigneeId, substituteId] = [await idOf(asAdmin), await idOf(asMember)]
  const today = todayIso()
  const leave = async (userId: string, days: number, more = {}) => {
    const dates = { start: addDays(today, -7), end: addDays(today, days) } // with a day of work, whatever today is
    const body = { kind: 'vacation', ...dates, userId, approveNow: true, ...more }
    return (await call('POST', '/absences', body)).absence.id
  }
  // This leave ends in two days, and the cases below place their due dates on either side of that
  // day.
  const away = [await leave(assigneeId, 2, { substituteId })]
  const give = (more = {}) => call('POST', '/todos', { title: 'Filter reinigen', assigneeId, ...more })

  // The member is not in this channel and so may not read the message the task comes from, which
  // is why the task must stay with the absent colleague.
  const { channel } = await call('POST', '/team/channels', { name: 'Lohnrunde', memberIds: [assigneeId] })
  const { message } = await call('POST', `/team/channels/${channel.id}/messages`, {
    clientId: randomUUID(),
    text: 'Zulage für Jonas',
  })
  const task = { action: 'task', title: 'Zulage für Jonas', assigneeId }
  await call('POST', `/team/messages/${message.id}/actions`, task)
  const titlesOf = async (as: typeof asAdmin) =>
    (await as('GET', '/tasks')).body.map(({ title }: { title: string }) => title)
  expect(await titlesOf(asMember)).not.toContain('Zulage für Jonas')
  expect(await titlesOf(asAdmin)).toContain('Zulage für Jonas')

  expect((await give({ dueDate: addDays(today, 3) })).assigneeId).toBe(assigneeId)
  const turns = { daily: substituteId, weekly: assigneeId }
  for (const [recurrence, nextId] of Object.entries(turns)) {
    const { id, ...todo } = await give({ dueDate: today, recurrence })
    expect(todo.assigneeId).toBe(substituteId)
    expect((await asMember('PATCH', `/todos/${id}`, { status: 'done' })).body.assigneeId).toBe(nextId)
  }

  away.push(await leave(substituteId, 0))
  expect((await give()).assigneeId).toBe(assigneeId)
  const standInId = await idOf(await server.callerFor('developer'))
  await call('PUT', `/people/${assigneeId}/stand-in`, { standInId })
  expect((await give()).assigneeId).toBe(standInId)
  expect((await call('GET', '/people/stand-ins')).items).toMatchObject([{ absentId: assigneeId, standInId }])
  await call('PUT', `/people/${assigneeId}/stand-in`, { standInId: null })
  for (const id of away) await call('POST', `/absences/${id}/cancel`, {})
})
