/*
 * Runs the routes for records, rounds and the school year against one test server with its demo
 * data, as staff, as director and through the parents' links. The server is shared, so what one
 * test stores is there for the next, and the expected counts depend on that order. The rounds are
 * read once at the start for their ids and first statuses; where a later state counts, a test asks
 * again. The last test calls readSchoolDays directly.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { ParentPageView, ReturnRound } from '@vandrel/shared/wire/persons'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startTestServer, type Answer, type TestServer } from '../testing/startTestServer'
import { readSchoolDays } from './schoolYear'

let server: TestServer
let staff: (method: string, path: string, body?: unknown) => Promise<Answer>
let rounds: ReturnRound[]

beforeAll(async () => {
  server = await startTestServer()
  staff = await server.callerFor('staff')
  rounds = (await staff('GET', '/akten/ruecklaeufe')).body.items
})
afterAll(() => server.stop())

const roundNamed = (word: string) => rounds.find(({ title }) => title.includes(word))!

/**
 * Takes the first hit of the search, so the word must bring the wanted child to the top of the
 * name order.
 */
async function pageOf(name: string): Promise<string> {
  const { items } = (await staff('GET', `/akten?q=${encodeURIComponent(name)}`)).body
  return (await staff('GET', `/akten/${items[0].id}`)).body.parentLink
}

it('shows parents the rounds of their own child alone, each letter in their language', async () => {
  const [elif, sofiia] = [await pageOf('Elif'), await pageOf('Sofiia')]
  const page: ParentPageView = (await server.call('GET', elif)).body
  expect(page.items.map(({ title }) => title).sort()).toEqual([
    'Ausflug in den Wildpark',
    'Theaterbesuch der Igelgruppe',
  ])
  expect(page.items.find(({ kind }) => kind === 'einverstaendnis')!.text).toMatch(/^Otobüsle/)
  expect(JSON.stringify(page)).not.toMatch(/Sofiia|Ben Kurz/)

  const theatre = roundNamed('Theater').id
  const answer = { answer: 'gelesen', name: 'Iryna Melnyk' }
  expect((await server.call('POST', `${sofiia}/antwort/${theatre}`, answer)).status).toBe(404)
  // The part after the dot belongs to one child: put behind another child's first part, it opens
  // nothing.
  const seal = elif.split('.')[1]
  expect((await server.call('GET', `${sofiia.split('.')[0]}.${seal}`)).status).toBe(404)
})

it('keeps the first of two parents’ answers, and takes a repeated one as the same', async () => {
  const trip = `${await pageOf('Mila')}/antwort/${roundNamed('Ausflug').id}`
  const answer = async (answer: string, name: string) =>
    (await server.call('POST', trip, { answer, name })).status
  // The same answer twice gives 200 both times. The other parent's differing one gives 409 and
  // leaves name and status as they were.
  expect(await answer('zugestimmt', 'Jan Hartung')).toBe(200)
  expect(await answer('zugestimmt', 'Jan Hartung')).toBe(200)
  expect(await answer('abgelehnt', 'Ina Hartung')).toBe(409)
  const { items } = (await staff('GET', '/akten/ruecklaeufe')).body
  const mila = items
    .find(({ title }: ReturnRound) => title.startsWith('Ausflug'))
    .items.find(({ name }: { name: string }) => name.startsWith('Mila'))
  expect(mila).toMatchObject({ status: 'zugestimmt', answeredBy: 'Jan Hartung', via: 'link' })
})

it('tells the colleagues of its group that a child is sick, once', async () => {
  const chief = await server.callerFor('director')
  const sick = `${await pageOf('Mila')}/krank`
  const heard = async (call: typeof staff) =>
    (await call('GET', '/notifications')).body.items.filter(({ title }: { title: string }) =>
      /^Mila .*krank gemeldet/.test(title),
    ).length
  const report = async (from: string, to: string) =>
    (await server.call('POST', sick, { from, to, name: 'Ina Hartung' })).status
  // The awaits run one after the other, so the second report meets the first already stored. Both
  // get 204, yet each colleague hears of it once.
  expect([await report('2027-02-01', '2027-02-02'), await report('2027-02-01', '2027-02-02')]).toEqual([
    204, 204,
  ])
  expect([await heard(staff), await heard(chief)]).toEqual([1, 1])
  const { group } = (await staff('GET', '/akten?q=Mila')).body.items[0]
  // With the chief in a group named like the child's, the next report goes to the chief alone:
  // staff stay at 1, the chief goes from 1 to 2. It needs new days, since the same ones would
  // count as a repeat.
  await chief('POST', '/groups', { name: group, userIds: [(await chief('GET', '/auth/me')).body.user.id] })
  await report('2027-03-01', '2027-03-02')
  expect([await heard(staff), await heard(chief)]).toEqual([1, 2])
})

it('keeps the parents’ refusal from a tick of staff who have not seen it', async () => {
  const { id, items } = roundNamed('Ausflug')
  const { akteId } = items.find(({ name }) => name.startsWith('Sofiia'))!
  const mark = async (status: string) =>
    (await staff('POST', `/akten/ruecklaeufe/${id}/abhaken`, { akteId, status })).status
  // The parents answered through their link, so a differing tick gets 409. Setting it to offen
  // stores via as null, and after that the same tick passes.
  expect(await mark('zugestimmt')).toBe(409)
  expect(await mark('offen')).toBe(200)
  expect(await mark('zugestimmt')).toBe(200)
})

it('counts money as returned once it is paid, and reminds whoever has only read the letter', async () => {
  const theatre = roundNamed('Theater')
  const elif = theatre.items.find(({ name }) => name.startsWith('Elif'))!
  expect(elif).toMatchObject({ status: 'offen', answeredBy: 'Derya Aksoy' })
  const remind = async () =>
    (await staff('POST', `/akten/ruecklaeufe/${theatre.id}/mails`, { onlyOpen: true })).body
  // The open children have two addresses between them; once one child's money is ticked as paid,
  // one address is left.
  expect((await remind()).recipients).toBe(2)
  const paid = { akteId: elif.akteId, status: 'bezahlt' }
  const after = (await staff('POST', `/akten/ruecklaeufe/${theatre.id}/abhaken`, paid)).body
  expect(after.counts).toEqual({ done: 2, open: 1, total: 3 })
  expect((await remind()).recipients).toBe(1)
})

it('asks the parents of a new child for nothing whose day has passed', async () => {
  // The round must be stored before the child, as concerns asks a child recorded earlier in spite
  // of the date. This child comes later, and on a day after dueDate, so it is left out.
  const round = { kind: 'einverstaendnis', title: 'Zoo', dueDate: addDays(todayIso(), -1) }
  await staff('POST', '/akten/ruecklaeufe', round)
  await staff('POST', '/akten', { kind: 'kind', name: 'Nuria Neu' })
  const page: ParentPageView = (await server.call('GET', await pageOf('Nuria'))).body
  expect(page.items.map(({ title }) => title)).toEqual(['Ausflug in den Wildpark'])
  const { items } = (await staff('GET', '/akten/ruecklaeufe')).body
  const zoo: ReturnRound = items.find(({ title }: ReturnRound) => title === 'Zoo')
  expect(zoo.items.map(({ name }) => name)).not.toContain('Nuria Neu')
})

it('counts a new child to the group and the family that are there, however they are typed', async () => {
  // concerns compares groups with ===, so the visit below reaches this child only if the record
  // was stored with the spelling Igelgruppe instead of the typed one.
  const emil = { kind: 'kind', name: 'Emil Hartung', group: 'igelgruppe', family: 'hartung' }
  const { id } = (await staff('POST', '/akten', emil)).body
  await staff('POST', `/akten/${id}/eintraege`, { kind: 'zahlung', amount: 68, status: 'bezahlt' })
  const visit = { kind: 'einverstaendnis', title: 'Zahnarzt', group: 'Igelgruppe' }
  const asked: ReturnRound = (await staff('POST', '/akten/ruecklaeufe', visit)).body
  expect(asked.items.map(({ name }) => name)).toContain('Emil Hartung')
  expect((await staff('GET', '/akten/familien')).body.items).toContainEqual(
    expect.objectContaining({ family: 'Hartung', open: 0 }),
  )
})

it('calls no day of the school year overdue that has passed', async () => {
  // Both days lie within the period, since its bounds count, so two deadlines are created. The
  // list then shows tomorrow's alone, as the import ends the days that have passed.
  const [from, to] = [-1, 1].map((days) => addDays(todayIso(), days))
  const event = (day: string) =>
    `BEGIN:VEVENT\nSUMMARY:Zeugnisse\nDTSTART:${day.replaceAll('-', '')}\nEND:VEVENT`
  const ics = `BEGIN:VCALENDAR\n${event(from!)}\n${event(to!)}`
  const taken = await staff('POST', '/schule/schuljahr/import', { ics, from, to, apply: true })
  expect(taken.body.created).toBe(2)
  const open = (await staff('GET', '/deadlines')).body
  expect(open.filter(({ title }: { title: string }) => title === 'Zeugnisse')).toMatchObject([
    { dueDate: to },
  ])
})

it('finds the last day of school before the holidays, over the weekend and Easter, too', () => {
  const event = (...lines: string[]) => ['BEGIN:VEVENT', ...lines, 'END:VEVENT'].join('\r\n')
  // The second summary line begins with a blank and so continues the first: Herbst and ferien join
  // into one word. 26 October 2026 is a Monday, so the last school day before it is Friday the
  // 23rd. The event without a day yields nothing.
  const ics = [
    event('DTSTART;VALUE=DATE:20261026', 'SUMMARY;LANGUAGE=de:Herbst', ' ferien\\, Hessen'),
    event('SUMMARY:Zeugnisse', 'DTSTART:20260130T080000Z'),
    event('DTSTART;VALUE=DATE:20270330', 'SUMMARY:Osterferien'), // a Tuesday
    event('SUMMARY:Ohne Tag'),
  ].join('\r\n')
  expect(readSchoolDays(ics)).toEqual([
    { dueDate: '2026-01-30', title: 'Zeugnisse' },
    { dueDate: '2026-10-23', title: 'Letzter Schultag vor: Herbstferien, Hessen' },
    { dueDate: '2026-10-26', title: 'Ferienbeginn: Herbstferien, Hessen' },
    { dueDate: '2027-03-25', title: 'Letzter Schultag vor: Osterferien' },
    { dueDate: '2027-03-30', title: 'Ferienbeginn: Osterferien' },
  ])
})
