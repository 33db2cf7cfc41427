/*
 * Checks the calendar from outside, through the HTTP interface: repeated events, who sees what,
 * messages about changes, the feed for other programs, and what happens when a colleague leaves.
 * All tests share one server with its sample data, and nothing is cleared between them. So they
 * look for their own ids or titles, or use days far away from the others. Two callers are ready
 * for all tests; further roles are fetched where they are needed.
 */
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

type Caller = Awaited<ReturnType<TestServer['callerFor']>>

let server: TestServer
let owner: Caller
let member: Caller

beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member] = await Promise.all([server.callerFor('owner'), server.callerFor('member')])
})
afterAll(() => server.stop())

/**
 * A start without a time makes an all-day event. The details come last and can override the rest.
 */
const addEvent = async (start: string, end: string, details: object = {}) =>
  owner('POST', '/calendar/events', { title: 'Probe', allDay: !start.includes('T'), start, end, ...details })

const itemsOf = async (caller: Caller, query: string): Promise<CalendarItem[]> =>
  (await caller('GET', `/calendar?${query}`)).body.items

// For all-day events the end is sent as the last day, but comes back as the day after it:
// 2024-02-29 ends on 2024-03-01. The weekly series falls on Sundays, among them 2026-03-29, when
// the clocks change in Central Europe. That is also its last day, so it still counts and
// 2026-04-05 doesn't. The yearly event covers four days from 30 December, so a query for 2 January
// alone meets its last one.
it.each([
  {
    what: 'a week’s series keeps its hour when the clocks change, and stops at its last day',
    event: ['2016-01-03T09:00', '2016-01-03T10:00', { recurrence: 'weekly', recurrenceUntil: '2026-03-29' }],
    days: 'from=2026-03-20&to=2026-04-30',
    found: ['2026-03-22T09:00 2026-03-22T10:00', '2026-03-29T09:00 2026-03-29T10:00'],
  },
  {
    what: 'the 31st of each month is the last day of a short one',
    event: ['2023-10-31', '2023-10-31', { recurrence: 'monthly' }],
    days: 'from=2024-02-01&to=2024-03-31',
    found: ['2024-02-29 2024-03-01', '2024-03-31 2024-04-01'],
  },
  {
    what: 'days that began last year reach into this one',
    event: ['2020-12-30', '2021-01-02', { recurrence: 'yearly' }],
    days: 'from=2026-01-02&to=2026-01-02',
    found: ['2025-12-30 2026-01-03'],
  },
  {
    what: 'a single event is over after its last day',
    event: ['2026-03-03', '2026-03-04', {}],
    days: 'from=2026-03-05&to=2026-03-09',
    found: [],
  },
] as const)('$what', async ({ event: [start, end, details], days, found }) => {
  const { id } = (await addEvent(start, end, details)).body
  // The sample data may have events on these days as well.
  const items = (await itemsOf(owner, days)).filter(({ refId }) => refId === id)
  expect(items.map((item) => `${item.start} ${item.end}`)).toEqual(found)
  // Runs of one series share the refId but need ids of their own.
  expect(new Set(items.map((item) => item.id)).size).toBe(found.length)
})

// An end equal to the start, a day that February doesn't have, and an hour past 23.
it.each([
  ['2026-03-03T10:00', '2026-03-03T10:00'],
  ['2026-02-30', '2026-03-03'],
  ['2026-03-03T25:00', '2026-03-03T26:00'],
])('refuses an event from %s to %s', async (start, end) => {
  expect((await addEvent(start, end)).status).toBe(422)
})

it('keeps an event from colleagues, unless they look at its project', async () => {
  const caseId = (await owner('GET', '/cases')).body[0].id
  const own = (await addEvent('2019-05-06', '2019-05-06', { title: 'Zahnarzt' })).body
  await addEvent('2019-05-06', '2019-05-06', { title: 'Montage', caseId })

  const day = 'from=2019-05-06&to=2019-05-06'
  // Even the event in the shared project stays out of the colleague's own calendar; only asking
  // for the project brings it up.
  expect(await itemsOf(member, day)).toEqual([])
  expect(await itemsOf(member, `${day}&caseId=${caseId}`)).toMatchObject([{ title: 'Montage' }])
  // The answer is 404 and not 403, so it doesn't reveal that the event exists.
  expect((await member('DELETE', `/calendar/events/${own.id}`)).status).toBe(404)
})

it('lists open deadlines and tasks on their days', async () => {
  // One day back makes the deadline overdue, one day ahead keeps the task from being so, whatever
  // the time of the run.
  const yesterday = addDays(todayIso(), -1)
  const days = `from=${yesterday}&to=${addDays(todayIso(), 1)}`
  const { id } = (await owner('POST', '/deadlines', { title: 'TÜV', dueDate: yesterday })).body
  const todo = (await owner('POST', '/todos', { title: 'Müll', dueDate: addDays(todayIso(), 1) })).body
  expect(await itemsOf(owner, days)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ refId: id, kind: 'deadline', start: yesterday, overdue: true }),
      expect.objectContaining({ kind: 'task', overdue: false }),
      expect.objectContaining({ refId: todo.id, kind: 'task', href: '/aufgaben' }),
    ]),
  )

  // Once done, the deadline must leave the calendar though its day is still in the range.
  await owner('PATCH', `/deadlines/${id}`, { status: 'done' })
  expect((await itemsOf(owner, days)).map(({ refId }) => refId)).not.toContain(id)
})

it('stands in the calendar of a colleague who is named as taking part, and of nobody else', async () => {
  const day = todayIso()
  const admin = await server.callerFor('admin')
  // The first nine must reach the member, by first name, surname with a title, initials, mail
  // address or "Werkstatt". The last two only resemble his name, a longer surname and a company,
  // and must not.
  for (const attendee of [
    'jonas',
    'Jonas Brand',
    'RA Brand',
    'JB',
    'Miriam und Jonas',
    '@Jonas',
    'Hr. Brand',
    'Jonas B. <jonas@tischlerei-kessler.example>',
    'Werkstatt',
    'Jonas Brandt',
    'Brand & Söhne',
  ]) {
    // The title repeats the attendee, so a failure shows which spelling was read wrongly. The
    // second attendee stands in each event and must not bring it to the admin.
    const details = { title: `Gütetermin mit ${attendee}`, attendees: [attendee, 'Frau Seidel'] }
    await addEvent(`${day}T14:30`, `${day}T15:30`, details)
  }
  const titles = async (caller: Caller) =>
    (await itemsOf(caller, `from=${day}&to=${day}`)).flatMap(({ title }) =>
      title.startsWith('Gütetermin') ? title : [],
    )
  expect(await titles(member)).toEqual(
    [
      'jonas',
      'Jonas Brand',
      'RA Brand',
      'JB',
      'Miriam und Jonas',
      '@Jonas',
      'Hr. Brand',
      'Jonas B. <jonas@tischlerei-kessler.example>',
      'Werkstatt',
    ].map((attendee) => `Gütetermin mit ${attendee}`),
  )
  // Being an admin is no reason to see other people's appointments.
  expect(await titles(admin)).toEqual([])
  expect((await member('GET', '/today')).body.overview.appointments).toEqual(
    expect.arrayContaining([expect.objectContaining({ title: 'Gütetermin mit jonas' })]),
  )
})

it('shows an appointment of a closed project to the colleague who is named there, and nothing else of it', async () => {
  const { id, caseId } = await (await archiveOf(server, 'owner')).folder('Treppe Aydin')
  // This closes the project to the member, as the 404 further down confirms.
  await owner('PUT', `/folders/${id}/rights`, { mode: 'admins' })
  const day = '2031-05-06'
  const named = (await addEvent(day, day, { title: 'Notar', caseId, attendees: ['Jonas Brand'] })).body
  // Same day and project but without the member's name, so it must stay hidden from him.
  await addEvent(day, day, { title: 'Bank', caseId })
  expect(await itemsOf(member, `from=${day}&to=${day}`)).toMatchObject([{ title: 'Notar' }])
  expect((await member('GET', `/cases/${caseId}`)).status).toBe(404)
  // Being named lets him move the appointment, and the link to the project he can't open must
  // survive the change.
  const moved = { ...named, end: '2031-05-07' }
  expect((await member('PATCH', `/calendar/events/${named.id}`, moved)).body).toMatchObject({ caseId })
})

it('tells whoever made an appointment, or takes part, that a colleague has moved or cancelled it', async () => {
  const [{ id: caseId }] = (await owner('GET', '/cases')).body
  const day = todayIso()
  const { id } = (await addEvent(`${day}T08:00`, `${day}T09:00`, { caseId })).body
  const times = { start: '2031-01-11T10:00', end: '2031-01-11T11:00' }
  const moved = { title: 'Probe', allDay: false, caseId, ...times }
  for (let i = 0; i < 2; i++) await member('PATCH', `/calendar/events/${id}`, moved) // once more after a lost answer
  await member('DELETE', `/calendar/events/${id}`)
  const { items } = (await owner('GET', '/notifications')).body
  const body = 'Probe · 11.01.2031, 10:00 Uhr'
  // The newest message comes first. Both give the new time, since the appointment was cancelled
  // after it had been moved.
  expect(items.slice(0, 2)).toMatchObject([
    { title: 'Jonas Brand hat Deinen Termin abgesagt', body },
    { title: 'Jonas Brand hat Deinen Termin verschoben', body },
  ])

  const repeats = { caseId, recurrence: 'weekly', attendees: ['Leyla', 'Jonas', 'Sabine'] }
  // Begun 14 days ago and repeated weekly, the series has a run today. The message must name this
  // run and not the first one.
  const begun = addDays(day, -14)
  const series = (await addEvent(`${begun}T08:00`, `${begun}T09:00`, repeats)).body
  await member('DELETE', `/calendar/events/${series.id}`)
  const told = expect.objectContaining({
    title: 'Jonas Brand hat Deinen Termin abgesagt',
    body: `Probe (ganze Serie) · ${formatIsoDate(day)}, 08:00 Uhr`,
    href: `/kalender?ansicht=tag&ab=${day}`,
  })
  const heard = async (caller: Caller) => (await caller('GET', '/notifications')).body.items
  // The owner made the series and the admin is named in it, so both are told.
  for (const caller of [owner, await server.callerFor('admin')])
    expect(await heard(caller)).toContainEqual(told)
  // Whoever cancels needs no message about it, and the guest gets none either.
  for (const caller of [member, await server.callerFor('guest')])
    expect(await heard(caller)).not.toContainEqual(told)
})

it('tells colleagues of an appointment that was made with them, when its place changes, and when it is given to another', async () => {
  const times = ['2031-02-03T08:00', '2031-02-03T09:00'] as const
  // The owner is named here too, to show that she gets no messages about what she does herself.
  const event = (await addEvent(...times, { title: 'Montage', attendees: ['Jonas', 'Miriam'] })).body
  await owner('PATCH', `/calendar/events/${event.id}`, { ...event, location: 'Werkstatt, Halle 2' })
  expect((await member('GET', '/notifications')).body.items[0]).toMatchObject({
    title: 'Miriam Kessler hat Deinen Termin geändert',
    body: 'Montage · 03.02.2031, 08:00 Uhr · Werkstatt, Halle 2',
  })
  // The event as first saved has no place, so this change removes the place again along with the
  // two attendees.
  await owner('PATCH', `/calendar/events/${event.id}`, { ...event, attendees: ['Leyla'] })
  // Compares the whole text, so the message about the changed place, which names the hall, is left
  // out.
  const heard = async (caller: Caller) =>
    (await caller('GET', '/notifications')).body.items.flatMap(({ title, body }: Record<string, string>) =>
      body === 'Montage · 03.02.2031, 08:00 Uhr' ? title : [],
    )
  const [made, leftOut] = ['einen Termin mit Dir eingetragen', 'Dich aus einem Termin genommen'].map(
    (what) => `Miriam Kessler hat ${what}`,
  )
  // Newest first: he was taken out after the appointment had been made with him. The admin, named
  // only in the last change, hears of it as a new appointment.
  expect(await heard(member)).toEqual([leftOut, made])
  expect(await heard(await server.callerFor('admin'))).toEqual([made])
  expect(await heard(owner)).toEqual([])
})

it('serves a valid file under a link that is told once, until a new one or the end', async () => {
  // Semicolon, comma and line break have a meaning in the file, and the second line would end the
  // event if it weren't escaped. The 80 letters take 160 bytes in UTF-8, which forces the line to
  // be folded.
  const title = `Maß; nehmen, bitte\nEND:VEVENT ${'ü'.repeat(80)}`
  await addEvent(`${todayIso()}T09:00`, `${todayIso()}T10:15`, { title, reminderMinutes: 10 })
  const { url } = (await owner('POST', '/calendar/feed', {})).body

  // No token is sent: whoever has the link can read the file.
  const file = await (await fetch(url)).text()
  expect(file).toMatch(/^BEGIN:VCALENDAR\r\nVERSION:2\.0\r\n.*END:VCALENDAR\r\n$/s)
  // Counts bytes and not characters, as the limit of 75 applies to bytes. A bare line break inside
  // a line would show up here too.
  expect(file.split('\r\n').filter((line) => Buffer.byteLength(line) > 75 || line.includes('\n'))).toEqual([])
  expect(file).not.toContain('UID:absence')
  const day = todayIso().replaceAll('-', '')
  // A line break followed by a space marks a folded line; removing both restores the full line
  // before comparing.
  expect(file.replaceAll('\r\n ', '')).toContain(
    `DTSTART:${day}T090000\r\nDTEND:${day}T101500\r\nSUMMARY:Maß\\; nehmen\\, bitte\\nEND:VEVENT ${'ü'.repeat(80)}\r\nBEGIN:VALARM`,
  )
  // The link isn't repeated here, only that there is one. The time of last use comes from the
  // fetch above.
  expect((await owner('GET', '/calendar/feed')).body).toEqual({
    active: true,
    createdAt: expect.any(String),
    lastUsedAt: expect.any(String),
  })
  expect((await member('GET', '/calendar/feed')).body.active).toBe(false)

  const renewed = (await owner('POST', '/calendar/feed', {})).body.url
  // A new link ends the old one at once, so there is at most one that works.
  expect([(await fetch(url)).status, (await fetch(renewed)).status]).toEqual([404, 200])
  await owner('DELETE', '/calendar/feed')
  expect((await fetch(renewed)).status).toBe(404)
})

it('passes the coming appointments of a colleague who is removed on, if they stand in nobody else’s calendar', async () => {
  const admin = await server.callerFor('admin')
  const [yesterday, soon] = [addDays(todayIso(), -1), addDays(todayIso(), 13)]
  const [{ id: caseId }] = (await owner('GET', '/cases')).body
  const folders: { id: string; caseId: string }[] = (await owner('GET', '/folders')).body
  const enter = (title: string, start: string, details = {}) =>
    member('POST', '/calendar/events', { title, allDay: true, start, end: start, ...details })
  // Only this one is coming and stands in nobody else's calendar. The others each miss one
  // condition: the owner takes part, the day is past, another colleague is named, or the project
  // is closed to the admin.
  await enter('Küche ausmessen', soon)
  await enter('Mit Miriam zur Messe', soon, { attendees: ['Miriam'] })
  await enter('Bad ausmessen', yesterday)
  await enter('Emma zeigt das Muster', soon, { attendees: ['Emma'] })
  await enter('Im geschlossenen Projekt', soon, { caseId })
  // Here it is the other way round: the owner made it and the leaving colleague only takes part,
  // so she must hear that he won't come.
  const entered = { title: 'Theke montieren', allDay: true, start: soon, end: soon, attendees: ['Jonas'] }
  await owner('POST', '/calendar/events', entered)
  const { id } = (await member('GET', '/auth/me')).body.user
  const folderId = folders.find((one) => one.caseId === caseId)!.id
  // Only the leaving colleague is let in, so the admin must not learn of the appointment in this
  // project by taking over.
  await owner('PUT', `/folders/${folderId}/rights`, { mode: 'people', people: [id] })

  // What the admin can read before the removal must not give away the title of a private
  // appointment.
  expect(JSON.stringify((await admin('GET', `/people/${id}/handover`)).body)).not.toContain('Küche ausmessen')
  expect((await admin('DELETE', `/members/${id}`)).status).toBe(204)
  // The semicolon before the title shows that one message covers several appointments.
  expect((await owner('GET', '/notifications')).body.items[0]).toMatchObject({
    title: 'Jonas Brand kommt nicht mehr zu Deinen Terminen',
    body: expect.stringContaining(`; Theke montieren · ${formatIsoDate(soon)}`),
  })
  const titlesNow = async () =>
    (await itemsOf(admin, `from=${yesterday}&to=${soon}`)).map(({ title }) => title)
  const titles = await titlesNow()
  expect(titles).toContain('Küche ausmessen')
  for (const title of ['Mit Miriam zur Messe', 'Bad ausmessen', 'Im geschlossenen Projekt'])
    expect(titles).not.toContain(title)
  expect((await admin('GET', '/notifications')).body.items[0]).toMatchObject({
    title: 'Du übernimmst von Jonas Brand',
    href: expect.stringMatching(/^.kalender/),
  })

  // As a guest she can neither change nor cancel it.
  const people: { userId: string; name: string }[] = (await admin('GET', '/members')).body.items
  const emma = people.find(({ name }) => name.startsWith('Emma'))!
  // The appointment could stay with the colleague named in it until now. Her change to a guest
  // must pass it on, though the one who made it is already gone.
  await admin('PATCH', `/members/${emma.userId}`, { role: 'guest' })
  expect(await titlesNow()).toContain('Emma zeigt das Muster')
})

it('lists the next run of a planned job, unless all automations are paused', async () => {
  const cadence = { kind: 'daily', time: '06:15' }
  const job = {
    name: 'Morgens',
    prompt: 'Was braucht mich?',
    cadence,
    inputs: {},
    enabled: true,
    readAloud: false,
  }
  const { id } = (await owner('POST', '/schedules', job)).body
  // Two days are enough at any hour: before 06:15 the next run is today, after that tomorrow.
  const soon = `from=${todayIso()}&to=${addDays(todayIso(), 1)}`
  const isListed = async () => (await itemsOf(owner, soon)).some(({ refId }) => refId === id)

  expect(await isListed()).toBe(true)
  // The job itself stays enabled, so only the pause can take it off the calendar. Nothing here
  // lifts the pause, so a test added below would start with it.
  await owner('POST', '/automations/pause', {})
  expect(await isListed()).toBe(false)
})
