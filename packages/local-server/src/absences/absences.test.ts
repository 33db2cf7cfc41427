/*
 * Checks the rules for leave and sickness by sending requests to one test server as owner, admin,
 * member and guest, and comparing what each of them gets to see. The server and its data are
 * shared by the tests, so each test works in years or days of its own; a new one needs days that
 * are still free. Some changes outlast their test: the visibility setting, the member's working
 * week and, in the last test, the member's departure. The accounts asserted here start from 30
 * days a year.
 */
import { ABSENCE_POLICY_DEFAULTS, addDays, todayIso } from '@vandrel/shared'
import type { Absence, TeamPerson } from '@vandrel/shared/wire/absences'
import type { CalendarItem } from '@vandrel/shared/wire/calendar'
import type { Task } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testing/startTestServer'

type Caller = Awaited<ReturnType<TestServer['callerFor']>>

let server: TestServer
let owner: Caller
let admin: Caller
let member: Caller
let memberId: string

beforeAll(async () => {
  server = await startTestServer()
  ;[owner, admin, member] = await Promise.all([
    server.callerFor('owner'),
    server.callerFor('admin'),
    server.callerFor('member'),
  ])
  // The managers' requests below name the member by this id, which the member's own account tells.
  memberId = (await member('GET', '/absences/balance')).body.userId
})
afterAll(() => server.stop())

const balanceIn = async (year: number) => (await member('GET', `/absences/balance?year=${year}`)).body
const seenBy = async (caller: Caller, day: string): Promise<Absence[]> =>
  (await caller('GET', `/absences/team?from=${day}&to=${day}`)).body.items
/**
 * Entered by the owner and approved at once, so it counts as taken without a decision step. The
 * bare answer is returned, for callers that check its status.
 */
const enterLeave = (start: string, end: string) =>
  owner('POST', '/absences', { kind: 'vacation', start, end, userId: memberId, approveNow: true })

it('counts a request without weekends and holidays, and charges each year its own days once it is approved', async () => {
  // In 2019 the 23rd, 24th, 27th, 30th and 31st count, which makes 5. In 2020 the 2nd and 3rd
  // count whole and the 7th half, which makes 2.5, because 1 and 6 January are holidays in the
  // firm's state.
  const request = { kind: 'vacation', start: '2019-12-23', end: '2020-01-07', endHalf: true }
  const { absence } = (await member('POST', '/absences', request)).body
  expect(absence).toMatchObject({ status: 'requested', days: 7.5, canDecide: false, canCancel: true })
  // A request is shown beside the account but lowers remaining only once it is approved.
  expect(await balanceIn(2019)).toMatchObject({ requested: 5, remaining: 30 })
  // The same days again are refused, since the first request already lies on them.
  expect((await member('POST', '/absences', request)).status).toBe(422)

  const decide = (caller: Caller) => caller('POST', `/absences/${absence.id}/decide`, { approve: true })
  // The calls run one after the other, and the order matters: the member may not decide, the owner
  // does, and the admin then finds the request already decided.
  expect([(await decide(member)).status, (await decide(owner)).status, (await decide(admin)).status]).toEqual(
    [403, 200, 409],
  )
  expect(await balanceIn(2019)).toMatchObject({ requested: 0, taken: 5, remaining: 25 })
  expect(await balanceIn(2020)).toMatchObject({ taken: 2.5, remaining: 27.5 })
  // Once approved, leave can be withdrawn by its owner only until it starts, and this one began in
  // the past.
  expect((await member('POST', `/absences/${absence.id}/cancel`, {})).status).toBe(403)
})

it('tells managers of leave that will not be taken after all', async () => {
  const request = { kind: 'vacation', start: '2011-07-04', end: '2011-07-04' }
  const { id } = (await member('POST', '/absences', request)).body.absence
  await member('POST', `/absences/${id}/cancel`, {})
  expect((await owner('GET', '/notifications')).body.items[0].title).toMatch(/: Urlaub zurückgezogen$/)
})

it('warns of leave that the account of either year is too small for', async () => {
  const query = 'kind=vacation&from=2012-12-27&to=2013-03-28'
  const { balanceAfter, warnings } = (await member('GET', `/absences/preview?${query}`)).body
  // The 27 are those of 2012: 30 less 27, 28 and 31 December. The rest of the stretch falls on
  // 2013, with about twice as many working days as a year's 30.
  expect([balanceAfter, warnings.map(({ code }: { code: string }) => code)]).toEqual([
    27,
    ['balance', 'next_year'],
  ])
})

it('lets nobody decide on their own leave, not even an administrator', async () => {
  const request = { kind: 'vacation', start: '2017-07-03', end: '2017-07-04' }
  const { id } = (await admin('POST', '/absences', request)).body.absence
  const decide = (caller: Caller) => caller('POST', `/absences/${id}/decide`, { approve: true })
  // Being an admin isn't enough here: rightsOn denies the decision on an own request unless the
  // role is 'owner'.
  expect([(await decide(admin)).status, (await decide(owner)).status]).toEqual([403, 200])
})

it('tells colleagues only that somebody is away, and of leave only while the rules allow it', async () => {
  // The entries belong to the admin, so the member looks at them as a colleague. The note is a
  // marker word that the search further down must not find.
  const enter = (kind: string, day: string, approveNow = true) =>
    admin('POST', '/absences', { kind, start: day, end: day, note: 'geheim', approveNow })
  await enter('vacation', '2018-07-02')
  await enter('training', '2018-07-03')
  await enter('vacation', '2018-07-04', false)
  const away = { kind: 'absent', status: 'approved', masked: true, openEnded: false, days: null, note: '' }
  expect(await seenBy(member, '2018-07-02')).toMatchObject([{ kind: 'vacation', note: '', decidedBy: null }])
  expect(await seenBy(member, '2018-07-03')).toMatchObject([away])
  // This one was only requested, and requests stay between the person and those who decide.
  expect(await seenBy(member, '2018-07-04')).toEqual([])

  const sick = (await admin('POST', '/absences/sick', { kind: 'sick', start: todayIso(), expectedEnd: null }))
    .body.absence
  // The stored status is 'reported' and the end is open. Both would betray a sickness, so the
  // colleague reads 'approved' and a stretch that ends today.
  expect((await member('GET', `/absences/${sick.id}`)).body).toMatchObject(away)
  // Searches the whole body, including keys and the text of a refusal, so a field name such as
  // 'sick' would fail too.
  for (const path of ['', '/today', `/${sick.id}`, `/${sick.id}/sick`]) {
    expect(JSON.stringify((await member('GET', `/absences${path}`)).body)).not.toMatch(
      /sick|krank|reported|geheim/i,
    )
  }
  expect(
    (await member('PATCH', `/absences/${sick.id}`, { expectedEnd: addDays(todayIso(), 1) })).status,
  ).toBe(403)

  // The setting isn't put back, so the tests below run with leave masked for colleagues.
  await owner('PUT', '/absences/settings', { ...ABSENCE_POLICY_DEFAULTS, teamVisibility: 'absent_only' })
  expect(await seenBy(member, '2018-07-02')).toMatchObject([away])
})

// Each row gives the sickness and the bars that a colleague should see beside leave from 2 to 6
// July. A sickness inside the leave adds nothing. One until Sunday the 8th adds nothing either, as
// only a weekend is left over. One until Tuesday the 10th leaves a bar from Monday the 9th, not
// from Saturday. One around the leave swallows it.
it.each([
  ['within it', 2001, '07-04', '07-05', ['07-02 07-06']],
  ['into the weekend after it', 2007, '07-05', '07-08', ['07-02 07-06']],
  ['beyond its end', 2012, '07-05', '07-10', ['07-02 07-06', '07-09 07-10']],
  ['all around it', 1990, '06-28', '07-10', ['06-28 07-10']],
])('shows colleagues no second bar for a sickness on leave: %s', async (_, year, start, end, bars) => {
  // Monday to Friday in each of these years.
  await admin('POST', '/absences', {
    kind: 'vacation',
    start: `${year}-07-02`,
    end: `${year}-07-06`,
    approveNow: true,
  })
  await admin('POST', '/absences/sick', {
    kind: 'sick',
    start: `${year}-${start}`,
    expectedEnd: `${year}-${end}`,
  })
  const summerOf = async (caller: Caller): Promise<Absence[]> =>
    (await caller('GET', `/absences/team?from=${year}-06-01&to=${year}-07-31`)).body.items

  const seen = await summerOf(member)
  expect(seen.map((bar) => `${bar.start.slice(5)} ${bar.end.slice(5)}`)).toEqual(bars)
  // Asked for by its id, an entry must show the same trimmed days as in the list, or the true
  // dates would reveal what was cut away.
  for (const bar of seen) expect((await member('GET', `/absences/${bar.id}`)).body).toEqual(bar)
  // The owner may know everything and still gets leave and sickness as two entries.
  expect(await summerOf(owner)).toHaveLength(2)
})

it('names no sickness in the calendar, of which devices keep a copy', async () => {
  await member('POST', '/absences/sick', {
    kind: 'child_sick',
    start: '2013-07-02',
    expectedEnd: '2013-07-02',
  })
  // Both callers may know the reason, the one as owner and the other as the person concerned, and
  // yet the calendar gives them the neutral title.
  for (const caller of [owner, member]) {
    const { items } = (await caller('GET', '/calendar?from=2013-07-02&to=2013-07-02')).body
    expect(items).toMatchObject([{ title: 'Jonas Brand · Abwesend' }])
  }
})

it('files a certificate where only managers see it, and gives back the leave that it covers', async () => {
  // Five days from Monday to Friday, so 25 of 30 remain. The sickness from Thursday to the next
  // Tuesday meets the last two of them.
  await enterLeave('2017-07-03', '2017-07-07')
  const report = await member('POST', '/absences/sick', {
    kind: 'sick',
    start: '2017-07-06',
    expectedEnd: '2017-07-11',
    accident: true,
  })
  // The due date counts the first day of the sickness: the 6th plus three days is the 9th, a
  // Sunday, and it isn't moved to a working day.
  expect(report.body).toMatchObject({
    overlapsVacation: { days: 2 },
    absence: { sick: { certificateDueBy: '2017-07-09' } },
  })
  // The overlap alone gives nothing back; the two days are credited when the certificate arrives.
  expect(await balanceIn(2017)).toMatchObject({ sickCredited: 0, remaining: 25 })

  const { id } = report.body.absence
  const form = new FormData()
  form.append('file', new File(['Bescheinigung'], 'AU.txt', { type: 'text/plain' }))
  expect((await member('POST', `/absences/${id}/certificate`, form)).status).toBe(204)
  expect(await balanceIn(2017)).toMatchObject({ sickCredited: 2, remaining: 27 })

  // The upload answers without a body, and describeSickNote gives the document's id to managers
  // only, so the owner has to look it up.
  const paper = `/documents/${(await owner('GET', `/absences/${id}/sick`)).body.certificateDocumentId}`
  expect((await owner('GET', paper)).body).toMatchObject({
    docType: 'krankmeldung',
    folder: { name: 'Krankmeldungen' },
  })
  const guest = await server.callerFor('guest')
  expect([(await guest('GET', paper)).status, (await member('GET', `${paper}/notes`)).status]).toEqual([
    404, 403,
  ])
  await member('POST', `/absences/${id}/certificate`, form) // the answer got lost
  // Sending the same file again must keep the document of the first upload instead of filing a
  // second one.
  expect(paper).toContain((await owner('GET', `/absences/${id}/sick`)).body.certificateDocumentId)

  await member('PATCH', `/absences/${id}`, { expectedEnd: '2017-07-14' })
  // The newest comes first. The two uploads in between have left no notice, or the report wouldn't
  // stand second.
  const [longer, first] = (await owner('GET', '/notifications')).body.items
  expect([first.title, longer.body]).toEqual([
    expect.stringMatching(/: Krankmeldung, Arbeitsunfall$/),
    expect.stringContaining('14.07.2017'),
  ])
})

// Both rows prolong a sickness of 3 and 4 July until the 7th. The second does so by a new report
// from the 4th, which shares a day with the first and is therefore joined to it.
it.each([
  [
    'a new end',
    2006,
    (id: string, expectedEnd: string) => member('PATCH', `/absences/${id}`, { expectedEnd }),
  ],
  [
    'another report',
    2023,
    (_id: string, expectedEnd: string) =>
      member('POST', '/absences/sick', {
        kind: 'sick',
        start: expectedEnd.replace('07-07', '07-04'),
        expectedEnd,
      }),
  ],
])('takes a certificate for no days that are added to a sickness later, by %s', async (_, year, prolong) => {
  await enterLeave(`${year}-07-03`, `${year}-07-07`)
  const days = { start: `${year}-07-03`, expectedEnd: `${year}-07-04` }
  const { id } = (await member('POST', '/absences/sick', { kind: 'sick', ...days })).body.absence
  const certify = () => owner('PATCH', `/absences/${id}/sick`, { certificateStatus: 'received' })
  const stateNow = async () => [
    (await owner('GET', `/absences/${id}/sick`)).body.certificateStatus,
    (await balanceIn(year)).sickCredited,
  ]
  await certify()
  expect(await stateNow()).toEqual(['received', 2])

  // Moves the clock on by a day, so that the sickness is prolonged on a later day than the
  // certificate came. Only Date is faked; the timers that requests may need keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 24 * 3_600_000 })
  // Registered at once, so the real clock also returns when an assertion below fails.
  onTestFinished(() => void vi.useRealTimers())
  await prolong(id, `${year}-07-07`)
  // The last day now lies beyond what the certificate covers, so the state falls back to
  // 'pending', while the two days already credited stay. A second certificate brings all five.
  expect(await stateNow()).toEqual(['pending', 2])
  await certify()
  expect(await stateNow()).toEqual(['received', 5])
})

it('puts a request before those who decide, and counts it in the next one’s rest', async () => {
  const request = { kind: 'vacation', start: '2021-07-05', end: '2021-07-07', note: 'Umzug' }
  const { id } = (await member('POST', '/absences', request)).body.absence
  const preview = await member('GET', '/absences/preview?kind=vacation&from=2021-07-12&to=2021-07-12')
  // 30 less the 3 days still waiting and the 1 asked about makes 26: unlike remaining, the preview
  // also subtracts open requests.
  expect(preview.body).toMatchObject({ days: 1, balanceAfter: 26 })

  const waitingFor = async (caller: Caller): Promise<Task | undefined> =>
    (await caller('GET', '/today')).body.needsYou.find((task: Task) => task.id === id)
  expect(await waitingFor(member)).toBeUndefined()
  // The empty object accepts whatever the third action is, but there must be exactly three.
  expect(await waitingFor(admin)).toMatchObject({
    title: 'Jonas Brand: Urlaub',
    detail: '05.07.2021 – 07.07.2021 · Umzug',
    actions: [{ label: 'Freigeben' }, { label: 'Ablehnen' }, {}],
  })
  const decide = (caller: Caller) => caller('POST', `/tasks/${id}/action`, { actionId: 'approve' })
  // As a task, the request doesn't exist for the member, hence 404, where the decide route of
  // absences answers 403.
  expect([(await decide(member)).status, (await decide(owner)).status]).toEqual([404, 200])
  expect(await waitingFor(admin)).toBeUndefined()
  expect(await balanceIn(2021)).toMatchObject({ requested: 0, taken: 3 })
})

it('makes one sickness of two reports of the same days', async () => {
  const report = (caller: Caller, start: string, expectedEnd: string | null) =>
    caller('POST', '/absences/sick', { kind: 'sick', start, expectedEnd, userId: memberId })
  // The 5th to 7th and the 4th to 5th share a day and become the 4th to 7th. The 8th only follows
  // on and stays a report of its own.
  await report(member, '2022-07-05', '2022-07-07')
  await report(owner, '2022-07-04', '2022-07-05')
  await report(owner, '2022-07-08', '2022-07-08')
  const { items } = (await owner('GET', '/absences?from=2022-07-01&to=2022-07-31')).body
  expect(items.map(({ start, end }: Absence) => [start, end])).toEqual([
    ['2022-07-04', '2022-07-07'],
    ['2022-07-08', '2022-07-08'],
  ])

  const [start, end] = [addDays(todayIso(), 40), addDays(todayIso(), 43)]
  await report(member, start, end)
  const again = await report(owner, start, null) // knows of no end yet
  // A later report with an open end must not wipe out the end that is already known.
  expect(again.body.absence).toMatchObject({ start, end, openEnded: false })
})

it('lets leave from the year before lapse only after a notice in time', async () => {
  // Remaining is 30 plus 4 carried over, less 1.5 adjusted and 1 taken, which makes 31.5.
  const account = { carryoverDays: 4, adjustmentDays: -1.5, longIllnessReview: false }
  const save = async (carryoverExpires: string) =>
    (await owner('PUT', `/absences/balances/${memberId}/2016`, { ...account, carryoverExpires })).body
  await enterLeave('2016-02-01', '2016-02-01')
  await owner('POST', `/absences/balances/${memberId}/2016/notice`, { text: 'Bitte plane Deinen Urlaub.' })
  // The notice was given today, long after this expiry, so the carried days are not struck off.
  // With an expiry of tomorrow the same notice is in time, and the days are simply still open.
  expect(await save('2016-03-31')).toMatchObject({ carryoverStatus: 'forfeit_unclear', remaining: 31.5 })
  expect(await save(addDays(todayIso(), 1))).toMatchObject({ carryoverStatus: 'open', remaining: 31.5 })
})

it('converts the entitlement for part time and for a part of the year', async () => {
  const profile = {
    annualDays: null,
    weekdays: [3, 1, 2],
    state: 'SN',
    startDate: '2015-07-01',
    endDate: null,
  }
  const saved = await owner('PUT', `/absences/profiles/${memberId}`, profile)
  // The weekdays come back sorted. Three of five days turn 30 into 18, and half a year turns that
  // into 9; the legal four weeks are 12 days, halved to 6.
  expect(saved.body).toMatchObject({ weekdays: [1, 2, 3], effectiveAnnualDays: 18, stateName: 'Sachsen' })
  expect(await balanceIn(2015)).toMatchObject({ annualDays: 9, legalMinimum: 6 })
  const preview = await member('GET', '/absences/preview?kind=vacation&from=2015-11-16&to=2015-11-20')
  expect(preview.body).toMatchObject({ days: 2, balanceAfter: 7 }) // the Wednesday is Buß- und Bettag

  // Miriam works in the firm's state.
  const team = await owner('GET', '/absences/team?from=2015-11-18&to=2016-01-06')
  // Without an id it picks the caller's own row, here the owner's. Such a row has no holidays of
  // its own when the person works in the firm's state.
  const holidaysOf = (id?: string) =>
    team.body.people
      .find(({ userId, isMe }: TeamPerson) => (id ? userId === id : isMe))
      .holidays?.map(({ date }: { date: string }) => date.slice(5))
  // The range ends on 6 January, yet that day is missing: it is a holiday in the firm's state, as
  // the first test shows, but not in Saxony.
  expect(holidaysOf(memberId)).toEqual(['11-18', '12-25', '12-26', '01-01'])
  expect(holidaysOf()).toBeUndefined()
})

it('warns of colleagues who are away on the same days, but not of the person’s own sickness', async () => {
  const day = '2024-07-02'
  const { userId: adminId } = (await admin('GET', '/absences/balance')).body
  await member('POST', '/absences/sick', { kind: 'sick', start: day, expectedEnd: day })
  const warningsFor = async (userId: string) =>
    (await owner('GET', `/absences/preview?kind=vacation&from=${day}&to=${day}&userId=${userId}`)).body
      .warnings
  expect(await warningsFor(memberId)).toEqual([])
  expect(await warningsFor(adminId)).toMatchObject([{ text: 'Am 02.07.2024 auch weg: Jonas Brand.' }])

  // Whoever decides reads the same beside the button.
  const { id } = (await admin('POST', '/absences', { kind: 'vacation', start: day, end: day })).body.absence
  // The detail carries the same warning as the preview, so whoever decides sees the clash without
  // opening the request. It says who is away, not that it is a sickness.
  const { needsYou } = (await owner('GET', '/today')).body
  const detail = '02.07.2024 · Am 02.07.2024 auch weg: Jonas Brand'
  expect(needsYou).toContainEqual(expect.objectContaining({ id, detail }))

  // Left as a request, so the warning has to mark it as only asked for.
  await admin('POST', '/absences', { kind: 'vacation', start: '2024-07-03', end: '2024-07-03' })
  const next = await owner(
    'GET',
    `/absences/preview?kind=vacation&from=2024-07-03&to=2024-07-03&userId=${memberId}`,
  )
  expect(next.body.warnings).toMatchObject([{ text: 'Am 03.07.2024 auch weg: Leyla Demir (beantragt).' }])
})

it('keeps guests out, and members out of the accounts of others', async () => {
  const guest = await server.callerFor('guest')
  const { userId } = (await owner('GET', '/absences/balance')).body
  const answers = await Promise.all([
    guest('GET', '/absences'),
    guest('GET', '/absences/today'),
    member('GET', `/absences/balance?userId=${userId}`),
    member('GET', '/absences/balances'),
    member('GET', '/absences/profiles'),
    member('POST', '/absences/sick', { kind: 'sick', start: '2014-01-02', userId }),
    member('POST', '/absences', {
      kind: 'vacation',
      start: '2014-01-07',
      end: '2014-01-07',
      approveNow: true,
    }),
  ])
  // Compares the whole list at once, so a failure shows which of the calls got through.
  expect(answers.map(({ status }) => status)).toEqual(answers.map(() => 403))
})

it('says in everybody’s calendar that somebody is away for half a day', async () => {
  // Start and end are the same day, so startHalf alone makes it half a day, as isHalfOn decides.
  const day = '2019-03-05'
  const leave = {
    kind: 'vacation',
    start: day,
    end: day,
    startHalf: true,
    userId: memberId,
    approveNow: true,
  }
  await owner('POST', '/absences', leave)
  const { items } = (await owner('GET', `/calendar?from=${day}&to=${day}`)).body
  expect(items).toMatchObject([{ title: expect.stringContaining('(halber Tag)') }])
})

// Has to stay last: it removes the member whom the other tests act as.
it('keeps the leave account and the past days of somebody who has left: what is left is paid out', async () => {
  const [start, end] = [addDays(todayIso(), -40), addDays(todayIso(), -30)]
  expect((await enterLeave(start, end)).status).toBe(201)
  const year = Number(todayIso().slice(0, 4))
  // Read before the member leaves, to be compared with the owner's list afterwards, since the rest
  // must not change.
  const { remaining } = await balanceIn(year)
  // Approved leave and an open request, both far ahead, so that both lie after the last day and
  // have to vanish. The calendar check accepts an absence of anybody, so this day must stay free
  // of others.
  await enterLeave('2032-07-12', '2032-07-12')
  const isInCalendar = async () =>
    (await owner('GET', '/calendar?from=2032-07-12&to=2032-07-12')).body.items.some(
      ({ kind }: CalendarItem) => kind === 'absence',
    )
  const request = { kind: 'vacation', start: '2032-07-05', end: '2032-07-06' }
  const { id } = (await member('POST', '/absences', request)).body.absence
  const isWaiting = async () =>
    (await owner('GET', '/today')).body.needsYou.some((task: Task) => task.id === id)
  expect([await isWaiting(), await isInCalendar()]).toEqual([true, true])
  await owner('DELETE', `/members/${memberId}`)
  expect([await isWaiting(), await isInCalendar()]).toEqual([false, false])
  const left = { userId: memberId, name: 'Jonas Brand (ausgeschieden)' }
  const balances = async (of: number) => (await owner('GET', `/absences/balances?year=${of}`)).body
  expect(await balances(year)).toContainEqual(expect.objectContaining({ ...left, remaining }))
  // The account stays in the list for the year of leaving and is gone from the next.
  expect(JSON.stringify(await balances(year + 1))).not.toContain(memberId)
  // The person and the leave already taken still appear, because absencesBetween drops only what
  // starts after somebody's last day.
  const { people, items } = (await owner('GET', `/absences/team?from=${start}&to=${todayIso()}`)).body
  expect(people).toContainEqual(expect.objectContaining(left))
  expect(items).toContainEqual(expect.objectContaining({ userId: memberId, kind: 'vacation' }))
})
