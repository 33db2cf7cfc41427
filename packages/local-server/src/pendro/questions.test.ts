/*
 * Puts plain German questions to the assistant of a running test server and compares the answers
 * with figures reckoned here from the same demo data. The server starts once, and the papers and
 * open deadlines are loaded as the owner before the first question. In the tables for sums and due
 * dates, each row pairs a question with the filter or range of days that its words stand for.
 * Further tests cover proposals, questions that must not be half answered, and a confirmed task
 * that reaches a colleague; that last one writes to the server which the tests share.
 */
import {
  addDays,
  formatEur,
  formatIsoDate,
  isPaid,
  monthPeriod,
  resolvePeriod,
  toCents,
  todayIso,
  toEuros,
  yearPeriod,
} from '@vandrel/shared'
import type { ConfirmCard } from '@vandrel/shared/wire/cards'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type { ChartCardData } from '@vandrel/shared/wire/figureCards'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { chatOf, type Chat } from '../testing/chatOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

const TODAY = todayIso()
const [YEAR, MONTH] = TODAY.split('-').map(Number) as [number, number]
/**
 * The coming Friday, never today: on a Wednesday (3) this adds (5 - 3 + 7) % 7 = 2 days, and on a
 * Friday the remainder 0 is replaced by 7. The UTC weekday is the right one because a bare ISO
 * date is parsed as midnight UTC.
 */
const FRIDAY = addDays(TODAY, (5 - new Date(TODAY).getUTCDay() + 7) % 7 || 7)

interface Days {
  from?: string
  to?: string
}
type Test = (paper: DocumentSummary) => boolean

const period = (keyword: string) => resolvePeriod(keyword)!
/**
 * A month without a year means its latest occurrence, the current month included: in April, 5 is
 * May of last year and 2 is February of this year.
 */
const lastTime = (month: number) => monthPeriod(month > MONTH ? YEAR - 1 : YEAR, month)
/**
 * The same looking ahead: in April, 3 is March of next year, while 4 is still the current month.
 */
const nextTime = (month: number) => monthPeriod(month < MONTH ? YEAR + 1 : YEAR, month)

const all: Test = () => true
/**
 * Part of the name is enough, so "Vogt" finds the full name of the supplier. A paper without a
 * sender doesn't match.
 */
const from =
  (name: string): Test =>
  ({ sender }) =>
    !!sender?.name.includes(name)
/**
 * The bound itself counts, here and in under: an invoice of exactly 500 € passes over(500).
 */
const over =
  (euros: number): Test =>
  ({ amountGross }) =>
    amountGross! >= euros
const under =
  (euros: number): Test =>
  ({ amountGross }) =>
    amountGross! <= euros
/**
 * ISO dates sort correctly as plain text, so both ends are compared as strings and belong to the
 * range. Without an end, "9" stands in, which sorts after a date such as "2026-12-31".
 */
const during =
  ({ from: first = '', to: last = '9' }: Days): Test =>
  ({ documentDate }) =>
    documentDate! >= first && documentDate! <= last
/**
 * Unlike a sender, a case must match by its whole name.
 */
const of =
  (project: string): Test =>
  (paper) =>
    paper.case?.name === project
const both =
  (...tests: Test[]): Test =>
  (paper) =>
    tests.every((test) => test(paper))

describe('plain questions about the demo firm', () => {
  let server: TestServer
  let owner: Chat
  /** With the credit notes, printed with a minus. */
  let bills: DocumentSummary[]
  let invoices: DocumentSummary[]
  let deadlines: Deadline[]

  beforeAll(async () => {
    server = await startTestServer()
    owner = await chatOf(server, 'owner')
    const papers: DocumentSummary[] = (await owner.get('/documents?limit=200')).items
    bills = papers.filter(
      ({ docType, sender }) =>
        /^(rechnung|gutschrift)$/.test(docType) && sender?.name !== 'Tischlerei Kessler',
    )
    // These are the same objects as in bills, not copies; expectSum relies on that when it counts
    // with includes.
    invoices = bills.filter(({ docType }) => docType === 'rechnung')
    deadlines = (await owner.get('/deadlines?status=all&limit=500')).filter(
      ({ status }: Deadline) => status === 'open',
    )
  })
  afterAll(() => server.stop())

  // Compares the sum, the chart and the count of one answer with the given papers. With no papers
  // only the wording for an empty result is checked, and the rest is skipped.
  async function expectSum(question: string, papers: readonly DocumentSummary[]) {
    const { text, cards } = await owner.ask(question)
    // Added up in whole cents, since fractions of euros drift in floating point: 0.1 + 0.2 is not
    // exactly 0.3. A missing amount adds nothing.
    const cents = papers.reduce((sum, { amountGross }) => sum + toCents(amountGross ?? 0), 0)
    if (papers.length === 0) return expect(text).toMatch(/^Ich sehe keine /)
    expect(text).toContain(`**${formatEur(toEuros(cents))}**`)
    const chart = cards.find(({ kind }) => kind === 'chart') as ChartCardData | undefined
    // Some answers have no chart, which is fine; where there is one, its bars must add up to the
    // same total to the cent.
    if (chart) expect(chart.values.reduce((sum, value) => sum + toCents(value), 0)).toBe(cents)
    // The number at the start counts invoices only, while the sum covers credit notes too: three
    // invoices and one credit note must read "Ich sehe 3 ".
    expect(text).toMatch(
      new RegExp(`^Ich sehe ${papers.filter((paper) => invoices.includes(paper)).length} `),
    )
  }

  // The filter in each row is applied to the unpaid invoices. A row whose filter selects nothing
  // still tests something: the answer must then say that there are none.
  it.each<[string, Test]>([
    ['Welche Rechnungen sind offen?', all],
    ['Zeig mir bitte alle offenen Rechnungen', all],
    [
      'Zeig mir die offenen Eingangsrechnungen mit Lieferant, Betrag und Fälligkeit und bilde die Summe.',
      all,
    ],
    ['Hallo Pendro, welche Rechnungen sind gerade noch offen?', all],
    ['Welche Rechnungen von Beschlagzentrum Vogt sind offen?', from('Vogt')],
    ['Welche Rechnungen von Vogt sind offen?', from('Vogt')],
    ['Sind noch Rechnungen von Lackwerk Süd offen?', from('Lackwerk')],
    ['Welche Rechnungen von Werkzeug Huber sind offen?', from('Huber')],
    ['Welche Rechnungen über 500 € sind offen?', over(500)],
    ['Welche Rechnungen unter 200 € sind noch offen?', under(200)],
    ['Welche offenen Rechnungen von Brandner über 500 Euro haben wir?', both(from('Brandner'), over(500))],
    ['Welche Rechnungen für Küche Hofer sind offen?', of('Küche Hofer')],
    ['Welche Rechnungen vom letzten Monat sind offen?', during(period('letzter-monat'))],
    ['Welche Rechnungen aus diesem Jahr sind unbezahlt?', during(period('dieses-jahr'))],
  ])('reckons what is open: "%s"', (question, test) =>
    expectSum(
      question,
      invoices.filter((invoice) => !isPaid(invoice) && test(invoice)),
    ),
  )

  // Here the filters run over bills, so paid invoices and credit notes count as well. A month
  // named without a year lies in the past, hence lastTime, and "seit Oktober" sets a start but no
  // end.
  it.each<[string, Test]>([
    ['Was haben wir ausgegeben?', all],
    ['Ausgaben je Monat', all],
    ['Ausgaben je Lieferant', all],
    ['Was haben wir im Februar ausgegeben?', during(lastTime(2))],
    ['Wie hoch waren unsere Ausgaben im Mai?', during(lastTime(5))],
    [`Ausgaben im März ${YEAR - 1}`, during(monthPeriod(YEAR - 1, 3))],
    ['Ausgaben dieses Jahr', during(period('dieses-jahr'))],
    ['Was haben wir letztes Jahr ausgegeben?', during(period('letztes-jahr'))],
    [`Ausgaben ${YEAR - 1} je Lieferant`, during(yearPeriod(YEAR - 1))],
    ['Ausgaben diesen Monat', during(period('dieser-monat'))],
    ['Ausgaben letztes Quartal', during(period('letztes-quartal'))],
    ['Ausgaben seit Oktober', during({ from: lastTime(10).from })],
    ['Was haben wir bei Vogt ausgegeben?', from('Vogt')],
    ['Was haben wir bei Brandner Holzhandel ausgegeben?', from('Brandner')],
    [
      'Wie viel haben wir dieses Jahr bei den Stadtwerken ausgegeben?',
      both(from('Stadtwerke'), during(period('dieses-jahr'))),
    ],
    ['Was haben wir für Praxis Lindner ausgegeben?', of('Praxis Lindner')],
    ['Ausgaben über 1.000 €', over(1000)],
    [`Ausgaben ${period('letzte-12-monate').label}`, during(period('letzte-12-monate'))],
  ])('reckons what was spent: "%s"', (question, test) => expectSum(question, bills.filter(test)))

  // Most ranges have no start, because what is overdue still has to be dealt with: "heute" takes
  // in everything up to today. Only next week, next month and a month with its year begin at a
  // first day. A question without any time looks 14 days ahead.
  it.each<[string, Days]>([
    ['Was ist heute fällig?', { to: TODAY }],
    ['Guten Morgen, was ist heute fällig?', { to: TODAY }],
    ['Was ist bis morgen fällig?', { to: addDays(TODAY, 1) }],
    ['Was ist bis Freitag fällig?', { to: FRIDAY }],
    ['Was ist überfällig?', { to: addDays(TODAY, -1) }],
    ['Was ist diese Woche fällig?', { to: period('diese-woche').to }],
    ['Welche Fristen laufen diese Woche ab? Sortiert nach Datum.', { to: period('diese-woche').to }],
    ['Was ist nächste Woche fällig?', period('naechste-woche')],
    ['Welche Fristen kommen diesen Monat?', { to: period('dieser-monat').to }],
    [`Zeig, was ${period('naechste-30-tage').label} fällig wird.`, { to: period('naechste-30-tage').to }],
    ['Was ist nächsten Monat fällig?', period('naechster-monat')],
    ['Was ist bis März fällig?', { to: nextTime(3).to }],
    [`Was ist im März ${YEAR + 1} fällig?`, monthPeriod(YEAR + 1, 3)],
    ['Welche Fristen kommen?', { to: addDays(TODAY, 14) }],
  ])('counts what is due: "%s"', async (question, { from: first = '', to = '' }) => {
    const due = deadlines.filter(({ dueDate }) => dueDate >= first && dueDate <= to)
    // The array covers 0 and 1; from 2 on the lookup gives undefined and the number is used, as in
    // "3 sind". The spaces around it in the check keep "3 sind" from matching inside "13 sind".
    const count = ['Keine ist', 'Eine ist'][due.length] ?? `${due.length} sind`
    expect((await owner.ask(question)).text).toContain(` ${count} `)
  })

  it('names the case of a deadline: a law office appeals in many', async () => {
    const clerk = await chatOf(server, 'lawClerk')
    expect((await clerk.ask('Welche Fristen kommen?')).text).toContain(
      'Berufung einlegen · Weidner ./. Autohaus Remstal',
    )
  })

  // Each row lists the texts expected on the card and then the day, if there is one. Several rows
  // guard what must stay in a title: dates such as "12.3.", decimal commas such as "2,5 m", and
  // "für Frau Hofer", who is no colleague. "Leim,Leiste" splits even without a space, as that
  // comma doesn't stand between digits.
  it.each([
    ['Leg eine Aufgabe an: Rechnung vom 12.3. prüfen, bis Freitag', ['Rechnung vom 12.3. prüfen'], FRIDAY],
    ['Leg eine Aufgabe an: Angebot vom 3.2. nachfassen', ['Angebot vom 3.2. nachfassen'], null],
    ['Zwei Aufgaben: Holz bestellen und Säge schärfen', ['Holz bestellen', 'Säge schärfen'], null],
    ['Leg 2 Aufgaben an: Fegen und Lüften, bis Freitag', ['Fegen', 'Lüften'], FRIDAY],
    ['Aufgaben: Leim,Leiste 2,5 m, Schrauben 4,0x40', ['Leim', 'Leiste 2,5 m', 'Schrauben 4,0x40'], null],
    ['Leg eine Aufgabe an: Muster für Frau Hofer bestellen', ['Muster für Frau Hofer bestellen'], null],
    ['Neue Aufgabe: Vertrag monatlich kündbar machen', ['Vertrag monatlich kündbar machen'], null],
    ['Neue Aufgabe: Holz bestellen für Jonas', ['Holz bestellen', 'Jonas Brand'], null],
    ['Neue Aufgabe für Jonas Brand: Holz bestellen', ['Holz bestellen', 'Jonas Brand'], null],
    ['Neue Aufgabe: für jonas holz bestellen', ['Holz bestellen', 'Jonas Brand'], null],
    [
      'Erinnere mich daran: Ott anrufen. Wann: Freitag, 8 Uhr. Zeig mir Tag und Uhrzeit.',
      ['Ott anrufen, 8 Uhr'],
      FRIDAY,
    ],
    ['Erinnere mich daran: Ott anrufen. Wann: Freitag. Zeig mir Tag und Uhrzeit.', ['Ott anrufen'], FRIDAY],
    ['Erinnere mich daran: Ott anrufen. Wann: Freitag um 8.', ['Ott anrufen, um 8 Uhr'], FRIDAY],
  ])('proposes just what was asked: "%s"', async (question, texts, day) => {
    const [card] = (await owner.ask(question)).cards as ConfirmCard[]
    const { rows = [], items = [] } = card!
    // A list keeps its titles in items, a single proposal has its title as the first row. With
    // items put before rows, one expected order fits both kinds of card.
    const told = [...items.map(({ label }) => label), ...rows.map(({ after }) => after)]
    expect(told).toEqual([...texts, ...(day ? [formatIsoDate(day)] : [])])
  })

  it('reckons the day and the hour of a reminder in two hours', async () => {
    // Two hours from 23:10 lead past midnight, so both the hour and the day have to change. Only
    // Date is faked, so real timers go on working while the answer is awaited.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${TODAY}T23:10`) })
    const { cards } = await owner.ask('Erinnere mich daran: Ofen aus. Wann: in 2 Stunden.')
    // The real clock returns before the checks, so a failed one can't leave the fixed time to
    // later tests.
    vi.useRealTimers()
    const told = (cards[0] as ConfirmCard).rows?.map(({ after }) => after)
    expect(told).toEqual(['Ofen aus, um 01:10 Uhr', formatIsoDate(addDays(TODAY, 1))])
  })

  // The second value is the word that the reply must name. One such word has to stop the whole
  // answer: with "nicht" dropped, the reply would tell the opposite of what was asked.
  it.each([
    ['Welche Rechnungen sind offen und wer ist krank?', 'krank'],
    ['Welche Rechnungen sind nicht offen?', 'nicht'],
    ['Welche Rechnungen von Niemand sind offen?', 'Niemand'],
    ['Offene Rechnungen von Vogt als Karte', 'Vogt'],
    ['Ausgaben für Benzin', 'Benzin'],
    ['Was ist diese Woche bei Vogt fällig?', 'Vogt'],
    ['Was ist nächstes Jahr fällig?', 'Jahr'],
    ['Welche Aufgaben hat Jonas?', 'Jonas'],
    ['Was ist zuletzt aus Rom gekommen?', 'Rom'],
  ])('answers no half of "%s"', async (question, unknown) => {
    const { text, cards } = await owner.ask(question)
    expect(text).toContain(`„${unknown}“ verstehe ich in Deiner Frage nicht`)
    expect(cards).toEqual([])
  })

  it('doesn’t say that there is nothing where it can’t read a whole sentence', async () => {
    const question = 'Suche alle Rechnungen, die im November per Mail gekommen sind, und zeig ihre Nummern'
    expect((await owner.ask(question)).text).toContain('kein Sprachmodell')
  })

  // The repetition may stand in the request, in the title or after "Wann:". A word like
  // "monatlich" alone isn't enough, as the contract row further up shows, which does become a
  // task.
  it.each([
    'Erinnere mich am 10. jeden Monats an die Umsatzsteuervoranmeldung',
    'Erinnere mich jeden ersten Montag an die Zahlläufe',
    'Erinnere mich immer montags an die Mülltonne',
    'Erinnere mich an jedem Werktag an die Kasse',
    'Erinnere mich daran: Filter wechseln. Wann: alle 3 Monate. Zeig mir den Tag.',
    'Leg eine Aufgabe an: Müll rausstellen, jeden Mittwoch',
  ])('proposes no single day for "%s"', async (request) => {
    const { text, cards } = await owner.ask(request)
    expect(text).toContain('Wähl dort „Wiederholen“')
    expect(cards).toEqual([])
  })

  // The date in brackets takes the place of today: 29.12.2026 is a Tuesday, so "bis Freitag" leads
  // across the turn of the year to 2027-01-01. In the last row that date must not be mistaken for
  // the day on which the task is due.
  it.each([
    ['Erinnere mich morgen um 7 Uhr an den Kran (gefragt am 29.12.2026)', '2026-12-30'],
    ['Leg eine Aufgabe an: Ziegel holen, bis Freitag (gefragt am 29.12.2026)', '2027-01-01'],
    ['Neue Aufgabe: Ziegel holen (gefragt am 29.12.2026)', ''],
  ])('counts from the day on which it was asked: "%s"', async (request, day) => {
    const [card] = (await owner.ask(request)).cards as ConfirmCard[]
    expect(card!.inputs!.find(({ key }) => key === 'dueDate')?.value).toBe(day)
    // Searching the whole card as text finds a leftover of the bracket wherever it might stand.
    expect(JSON.stringify(card)).not.toContain('gefragt')
  })

  it('gives a colleague the task that is for them', async () => {
    const { runId, cards } = await owner.ask('Neue Aufgabe: Zwingen ölen für Jonas')
    const { stepId } = cards[0] as ConfirmCard
    // Both ids must come from the same answer, since a step is only found together with the run
    // that offered it.
    await owner.call('POST', `/ask/${runId}/confirm`, { stepId, approve: true })
    // No other test uses this title, so its presence in one list and absence from the other shows
    // who got the task.
    const titlesOf = async (chat: Chat) =>
      (await chat.get('/tasks?status=all&limit=500')).map(({ title }: { title: string }) => title)
    const jonas = await chatOf(server, 'member')
    expect(await titlesOf(jonas)).toContain('Zwingen ölen')
    expect((await jonas.get('/notifications')).items[0]).toMatchObject({ kind: 'task', body: 'Zwingen ölen' })
    expect(await titlesOf(owner)).not.toContain('Zwingen ölen')
  })
})
