/*
 * Runs the law pack's HTTP routes against one real test server, from the deadline book and the
 * daily control of outgoing work to conflict checks and the end of a mandate. Three signed-in
 * people of the same firm, two lawyers and a clerk, act on shared data, because most rules here
 * turn on who did the step before. The tests run in the order they are written and leave their
 * changes behind, so a deadline, party or right altered in one is still altered in the next. The
 * last test turns the clerk into a guest, so whatever needs her ordinary rights has to stand
 * before it.
 */
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest'
import { addDays, formatIsoDate, todayIso } from '@vandrel/shared'
import type { LegalDeadlineItem, PartyEntry } from '@vandrel/shared/wire/law'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { compareNames } from './sameName'

let server: TestServer
let lawyer: Archive
let second: Archive
let clerk: Archive
beforeAll(async () => {
  server = await startTestServer()
  ;[lawyer, second, clerk] = await Promise.all([
    archiveOf(server, 'lawyer'),
    archiveOf(server, 'secondLawyer'),
    archiveOf(server, 'lawClerk'),
  ])
})
afterAll(() => server.stop())

/**
 * Reads as the lawyer, whoever acted before, and drops the counts that come with the items.
 */
const book = async (view = 'alle') =>
  (await lawyer.get(`/kanzlei/fristen?view=${view}`)).items as LegalDeadlineItem[]
/**
 * Hands back the whole answer with its status, so that refusals can be asserted as well as
 * successes.
 */
const step = (by: Archive, id: string, action: string, body: object) =>
  by.call('POST', `/kanzlei/fristen/${id}/${action}`, body)

// The owner belongs to another firm on the same server. The answer is 404 and not 403, as if the
// routes did not exist for that firm.
it('answers 404 to a firm without the pack', async () => {
  const carpenter = await archiveOf(server, 'owner')
  for (const path of ['settings', 'fristen', `akten/${crypto.randomUUID()}`])
    expect((await carpenter.call('GET', `/kanzlei/${path}`)).status).toBe(404)
})

it('lets nobody check their own deadline, and takes only days that match', async () => {
  // The first entry of the book only lends its case; the deadline under test is a new one.
  const [first] = await book()
  const triggerDate = addDays(todayIso(), -10)
  const entry = {
    ...{ ruleId: 'berufung_begruendung', triggerKind: 'zustellung', triggerDate, customOffset: null },
    ...{ caseId: first!.case!.id, title: null, dueDateOverride: null, overrideReason: null },
  }
  // No due date is sent, so the server reckons it from the rule and the trigger date, and the
  // steps below use the day it answers with.
  const { deadline, legal } = (await clerk.call('POST', '/kanzlei/fristen', entry)).body as LegalDeadlineItem
  const { id, title, dueDate } = deadline
  expect([title, legal!.state, legal!.enteredBy!.name]).toEqual([
    'Frist: Berufung begründen',
    'eingetragen',
    'Petra Sommer',
  ])

  const check = (by: Archive, days = { dueDate, triggerDate }) => step(by, id, 'pruefen', days)
  // The days match, so the refusal comes from the person alone: the clerk entered this deadline
  // herself.
  expect((await check(clerk)).status).toBe(403)
  // One day off is refused, and the answer must not contain the right due date. Otherwise a
  // checker could copy it instead of reckoning it again.
  const wrong = await check(second, { dueDate: addDays(dueDate, 1), triggerDate })
  expect([wrong.status, JSON.stringify(wrong.body).includes(dueDate)]).toEqual([422, false])
  expect((await check(second)).body.legal).toMatchObject({
    state: 'geprueft',
    checkedBy: { name: 'Cem Yilmaz' },
  })
  // What is already checked cannot be checked once more, not even by another lawyer who gives the
  // right days.
  expect((await check(lawyer)).status).toBe(409)

  // Who extends it is the one who enters the new day.
  const newDueDate = addDays(dueDate, 28)
  // Extending clears the earlier check, since that vouched for the old day. The second lawyer now
  // counts as the one who entered the new day, which is why the same person is refused below
  // although the days match.
  const extended = await step(second, id, 'verlaengern', { newDueDate, note: 'Verfügung vom Gericht' })
  expect(extended.body).toMatchObject({
    needs: ['pruefen'],
    legal: { extendedFrom: dueDate, checkedBy: null },
  })
  expect((await check(second, { dueDate: newDueDate, triggerDate })).status).toBe(403)

  // The other screens' tick would close it without a proof.
  expect((await clerk.call('PATCH', `/deadlines/${id}`, { status: 'done' })).status).toBe(409)
  // Nobody has checked the extended day. Finishing is still possible, but the deadline keeps the
  // mark doneUnchecked.
  const done = await step(clerk, id, 'erledigen', {
    proofKind: 'bea',
    proofDocumentId: null,
    note: 'Per beA',
  })
  expect(done.body).toMatchObject({
    deadline: { status: 'done' },
    legal: { state: 'erledigt', doneUnchecked: true },
  })
  // The clerk may finish a deadline but not take that back; a lawyer may. It returns as merely
  // entered, because the extension had undone the check.
  expect((await step(clerk, id, 'wiederoeffnen', { reason: 'Doch nicht versandt' })).status).toBe(403)
  const reopened = await step(lawyer, id, 'wiederoeffnen', { reason: 'Doch nicht versandt' })
  expect(reopened.body).toMatchObject({
    deadline: { status: 'open' },
    legal: { state: 'eingetragen', doneBy: null },
  })

  const history = (await lawyer.get(`/audit?entity=deadline&entityId=${id}`)) as { label: string }[]
  // The newest entry comes first. Labels are cut at the first colon or comma, and the extension is
  // matched by its beginning because its label goes on with the date. Five entries for five
  // successful steps also prove that the refused attempts left no trace.
  expect(history.map(({ label }) => label.split(/[:,]/)[0])).toEqual([
    'Wieder geöffnet',
    'Erledigt',
    expect.stringMatching(/^Verlängert bis/),
    'Geprüft',
    'Eingetragen',
  ])
})

it('shows each view what belongs there, and what was missed wherever work is to be done', async () => {
  const titles = async (view: string) => (await book(view)).map(({ deadline }) => deadline.title)
  const { counts } = await lawyer.get('/kanzlei/fristen')
  expect(counts).toMatchObject({ notfristHeute: 1, vorfristHeute: 1, ueberfaellig: 1 })
  // The filter empties the list but leaves the counts alone: they speak for the whole book, not
  // for the items shown.
  expect(await lawyer.get('/kanzlei/fristen?caseId=of-no-deadline')).toMatchObject({ items: [], counts })
  // Four deadlines for three reasons: the first was due yesterday or on the workday before, the
  // next two are due today, and the last is due in some days but has its early reminder today.
  expect(await titles('heute')).toEqual([
    'Stellungnahme zum Gutachten',
    'Berufung einlegen',
    'Klageerwiderung',
    'Einspruch gegen Versäumnisurteil',
  ])
  expect(await titles('woche')).toContain('Kündigungsschutzklage erheben')
  expect(await titles('ungeprueft')).toContain('Einspruch gegen Versäumnisurteil')
  // This view holds the finished and the struck alike, sorted here because their order is not the
  // point. The deadline of the first test is absent only because that test reopened it.
  expect((await titles('erledigt')).toSorted()).toEqual(['Replik', 'Sofortige Beschwerde'])

  // Elsewhere it would stand as done, though it was struck.
  const struck = (await book()).find(({ legal }) => legal?.state === 'gestrichen')!
  // The general list knows open and done but no struck state, so the struck deadline must not turn
  // up among the done ones, nor in its case below.
  const everywhere: Deadline[] = await clerk.get('/deadlines?status=all')
  const finished = everywhere.filter(({ legal, status }) => legal && status === 'done')
  expect(finished.map(({ title }) => title)).toEqual(['Replik'])
  expect(await clerk.get(`/cases/${struck.case!.id}`)).toMatchObject({ doneDeadlines: [] })
})

it('names what is due in the daily job that the trade proposes', async () => {
  const [job] = await lawyer.get('/schedules')
  const { text } = (await lawyer.call('POST', `/schedules/${job.id}/run`, {})).body
  // The expectation is taken from the book itself, so the job's text and the view “heute” have to
  // agree in number and in names.
  const today = await book('heute')
  expect(text).toContain(`${today.length} offene Fristen`)
  for (const { deadline, case: file } of today) expect(text).toContain(`${deadline.title} · ${file!.name}`)
  // Splitting leaves the introduction at index 0, so index 1 is the first deadline that the text
  // lists.
  expect(text.split('\n- ')[1]).toContain('Notfrist')
})

it('confirms a proposed deadline with the day of service, and reckons it anew', async () => {
  // Taken by its state, because both the appeal and its title occur in the book more than once.
  const { deadline } = (await book()).find(({ legal }) => legal?.state === 'vorgeschlagen')!
  // A month after 6 December 2025 would be 6 January 2026. That is Epiphany, a holiday in
  // Baden-Württemberg where this office sits, so the deadline ends on the 7th.
  const confirmed = await step(clerk, deadline.id, 'eintragen', {
    triggerKind: 'zustellung',
    triggerDate: '2025-12-06',
  })
  expect(confirmed.body).toMatchObject({
    deadline: { dueDate: '2026-01-07' },
    legal: { state: 'eingetragen', triggerFromDocumentDate: false, enteredBy: { name: 'Petra Sommer' } },
  })
  // The steps of the reckoning are told in words. Since the holiday moved the day, the reader has
  // to learn that it does not hold in every state.
  const told = confirmed.body.legal.calc.map(({ text }: { text: string }) => text)
  expect(told).toContainEqual(expect.stringContaining('Heilige Drei Könige ist nicht überall Feiertag'))
})

it('records the control of a day only with a word about what is still open', async () => {
  const day = todayIso()
  const record = (note?: string) => clerk.call('POST', '/kanzlei/ausgangskontrolle', { day, note })
  // With work still open, a record without a note is refused; the same request with a note passes.
  expect((await record()).status).toBe(422)
  expect((await record('Geht heute noch per beA hinaus')).body).toMatchObject({
    open: 2,
    checks: [{ by: { name: 'Petra Sommer' }, openCount: 2 }],
  })

  // She answers for the firm's day, also where she may not look.
  const seenByClerk = () => clerk.get(`/kanzlei/ausgangskontrolle?day=${day}`)
  // Finds the folder of the first listed case, in order to close it to the clerk for a moment.
  const { id } = await lawyer.folder((await seenByClerk()).items[0].case.name)
  await lawyer.call('PUT', `/folders/${id}/rights`, { mode: 'admins' })
  // An empty object matches any item, but the length of the array must fit. So she sees one item
  // while the count still says two: the number covers the firm, the list what she may open.
  expect(await seenByClerk()).toMatchObject({ open: 2, items: [{}] })
  // Gives the folder back its ordinary rights; the steps below need the clerk to reach both files
  // again.
  await lawyer.call('PUT', `/folders/${id}/rights`, { mode: null })

  // What somebody entered in the file itself has to go out as well.
  const [{ case: file }] = (await seenByClerk()).items
  const plain = { caseId: file.id, title: 'Stellungnahme', dueDate: day }
  // Goes through the general route for deadlines, without a rule or trigger, and still counts as
  // work that must leave the office today.
  const entered = (await clerk.call('POST', '/deadlines', plain)).body
  expect(await seenByClerk()).toMatchObject({ open: 3, items: [{}, {}, {}] })
  await clerk.call('PATCH', `/deadlines/${entered.id}`, { status: 'done' })
  // The finished item stays in the list, three as before, and only the number of open ones falls
  // back to two.
  expect(await seenByClerk()).toMatchObject({ open: 2, items: [{}, {}, {}] })

  // Court post that nobody has given to a file yet.
  const order = `Vollstreckungsbescheid\nEinspruch bis ${formatIsoDate(day)}`
  const { id: orderId } = await clerk.upload(order)
  // The day was read from the uploaded text. It counts before the paper has a case, and voiding
  // the paper takes it away again.
  expect(await seenByClerk()).toMatchObject({ open: 3 })
  await clerk.call('POST', `/documents/${orderId}/void`, { reason: 'Doppelt' })
  expect(await seenByClerk()).toMatchObject({ open: 2 })

  // A bill that the office has to pay, too; not what the client owes it.
  const court = `Justizkasse Stuttgart\nRechnung Nr. 9\nBrutto 90,00\nZahlbar bis ${formatIsoDate(day)}`
  await clerk.call('PATCH', `/documents/${(await clerk.upload(court)).id}`, { caseId: file.id })
  await lawyer.call('PATCH', '/settings/company', { taxNumber: '90/123/45678' })
  const positions = [{ description: 'Vorschuss', quantity: 1, unit: 'Stk', unitPrice: 500 }]
  const meta = { recipient: 'Klaus Weidner\nHauptstr. 3', serviceDate: day, dueDate: day, positions }
  const fee = await clerk.call('POST', '/editor-docs', { kind: 'invoice', caseId: file.id, meta })
  await clerk.call('POST', `/invoices/${fee.body.id}/finalize`)
  const { deadlines } = await clerk.get(`/cases/${file.id}`)
  // Both bills are payments due today in the same case, yet the count rises from two to three and
  // not to four: the court's bill adds to it, the office's own invoice to its client does not.
  expect(deadlines.filter(({ kind }: Deadline) => kind === 'payment')).toHaveLength(2)
  expect(await seenByClerk()).toMatchObject({ open: 3 })
})

it('doesn’t pay a bill that a client has sent as evidence', async () => {
  const folder = await lawyer.folder('Arslan ./. Lenz Logistik')
  const { path } = (
    await clerk.call('POST', '/share-links', {
      ...{ resourceType: 'folder', resourceId: folder.id, mode: 'upload', recipientLabel: 'Deniz Arslan' },
      ...{ expiresInDays: 7, password: null, watermark: false },
    })
  ).body
  const form = new FormData()
  const bill =
    'Werkstatt Kunze GmbH\nRechnung Nr. K-77\nAn Deniz Arslan\nBrutto 900,00\nZahlbar bis 11.01.2027'
  form.append('file', new File([bill], 'Werkstatt.txt', { type: 'text/plain' }))
  // Sent to the path of the share link through the server and not through a signed-in archive, as
  // somebody would who holds nothing but the link.
  expect((await server.call('POST', `${path}/upload`, form)).status).toBe(201)
  const { id } = await lawyer.paper('Werkstatt')
  // The paper is recognised as a bill with a day to pay by, but it yields no deadline. The court's
  // bill in the test before, which the clerk uploaded, did.
  expect(await lawyer.whenRead(id)).toMatchObject({ docType: 'rechnung', deadlines: [] })
})

it('keeps a client’s payslip in the client’s file, not among the office’s own', async () => {
  const [file] = (await clerk.get('/cases')).filter(({ name }: { name: string }) => name.startsWith('Seidel'))
  const form = new FormData()
  const payslip = 'Gehaltsabrechnung November 2026\nSozialversicherung 430,00\nLohnsteuer 310,00'
  form.append('file', new File([payslip], 'Lohn.txt', { type: 'text/plain' }))
  // The case is named along with the upload. It must win over the place that a payslip would
  // otherwise get by its type.
  form.append('caseId', file.id)
  const { id } = (await clerk.call('POST', '/documents', form)).body.document
  expect(await clerk.whenRead(id)).toMatchObject({ docType: 'lohnabrechnung', folder: { name: file.name } })
})

describe('conflicts of interest', () => {
  const client = (name: string): PartyEntry => ({ name, role: 'mandant' })
  const opponent = (name: string): PartyEntry => ({ name, role: 'gegner' })
  // A caseId of null stands for a file that is yet to be opened. The answer carries the id that
  // opening a file asks for.
  const check = async (by: Archive, names: PartyEntry[], caseId: string | null = null) =>
    (await by.call('POST', '/kanzlei/kollision', { names, caseId })).body
  const open = (by: Archive, parties: PartyEntry[], conflictCheckId: string) =>
    by.call('POST', '/kanzlei/akten', {
      name: 'Probe',
      details: { aktenzeichen_intern: '300/26' },
      parties,
      conflictCheckId,
    })

  it('opens a file for another client’s opponent only once a lawyer has cleared it', async () => {
    // Lenz Logistik is the opponent in the Arslan file, so taking it on as a client means standing
    // on both sides. It is found although the legal form is missing here.
    const names = [client('Lenz Logistik')]
    const { id, ...found } = await check(clerk, names)
    expect(found).toMatchObject({
      verdict: 'conflict',
      canDecide: false,
      usable: false,
      hits: [{ severity: 'widerstreit', foundRole: 'gegner', case: { name: 'Arslan ./. Lenz Logistik' } }],
    })
    // Having run a check is not enough: this one found a conflict and nobody has decided on it.
    expect((await open(clerk, names, id)).status).toBe(409)

    const decide = (by: Archive) =>
      by.call('POST', `/kanzlei/kollision/${id}/entscheiden`, {
        decision: 'cleared',
        reason: 'Anderer Sachverhalt, beide Seiten haben zugestimmt.',
      })
    // The clerk may run a check but not decide it, and a decision once made is not made again by
    // the next lawyer.
    expect((await decide(clerk)).status).toBe(403)
    expect((await decide(lawyer)).body).toMatchObject({ decision: 'cleared', usable: true })
    expect((await decide(second)).status).toBe(409)

    // The cleared check is bound to the names it was run with, so it opens nothing for a different
    // client.
    expect((await open(clerk, [client('Ganz Anders')], id)).status).toBe(409)
    const { caseId } = (await open(clerk, names, id)).body
    expect(await lawyer.get(`/kanzlei/akten/${caseId}`)).toMatchObject({
      parties: names,
      conflictCheck: { id },
    })
    // One check opens one file. The same names and the same id are refused the second time.
    expect((await open(clerk, names, id)).status).toBe(409)

    const details = { aktenzeichen_intern: '301/26' }
    // The internal number lives in the details, but the case and the mentions have to show the new
    // one as well.
    await clerk.call('PATCH', `/cases/${caseId}`, { meta: { details } })
    expect(await lawyer.get(`/cases/${caseId}`)).toMatchObject({ number: '301/26' })
    const refs = [{ kind: 'project', id: caseId }]
    expect((await clerk.call('POST', '/mentions/resolve', { refs })).body).toMatchObject({
      items: [{ hint: '301/26' }],
    })
  })

  it('lets a lawyer’s release count for a colleague who checks the same names, until more is found', async () => {
    const names = [client('Klaus Weidner'), opponent('Gartenbau Ulmer')]
    // Runs a fresh check each time, because one that has been decided cannot be decided again.
    const decide = async (decision: string) => {
      const { id } = await check(lawyer, names)
      await lawyer.call('POST', `/kanzlei/kollision/${id}/entscheiden`, {
        decision,
        reason: 'Langjähriger Mandant, andere Sache.',
      })
    }
    const checked = () => check(clerk, names)

    expect(await checked()).toMatchObject({ decision: 'open', usable: false })
    await decide('cleared')
    // The clerk's own new check comes back as cleared. What it found is still listed, as Klaus
    // Weidner is a client already.
    expect(await checked()).toMatchObject({
      decision: 'cleared',
      usable: true,
      hits: [{ severity: 'bestand' }],
    })
    // The release was given for the pair of names. With Deniz Arslan as opponent, who is a client
    // of the firm, it no longer covers what is found.
    expect(await check(clerk, [client('Klaus Weidner'), opponent('Deniz Arslan')])).toMatchObject({
      usable: false,
    })
    // The latest decision counts: a refusal ends the release that came before it, and a new
    // clearance is needed to go on.
    await decide('refused')
    expect(await checked()).toMatchObject({ decision: 'open', usable: false })
    await decide('cleared')
    expect((await open(clerk, names, (await checked()).id)).status).toBe(201)
    expect(await checked()).toMatchObject({ decision: 'open', usable: false }) // that file is known now, too
  })

  it('notices when both sides of a dispute come to the firm at the same time', async () => {
    const [one, other] = [client('Ulrike Specht'), client('Werkhof Kern GmbH')]
    const ofOne = [one, opponent(other.name)]
    const ofOther = [other, opponent(one.name)]
    const checks = await Promise.all([check(clerk, ofOne), check(second, ofOther)])
    // Neither file exists yet, so both checks are clear and both would be good for opening a file.
    expect(checks.map(({ verdict }) => verdict)).toEqual(['clear', 'clear'])
    expect((await open(clerk, ofOne, checks[0].id)).status).toBe(201)
    // The second check was clear when it was made, and opening is refused all the same. So the
    // names are looked up again at that moment, and an old result cannot hide a file begun in
    // between.
    expect((await open(second, ofOther, checks[1].id)).status).toBe(409)
  })

  // Legal forms, titles, hyphens and the order around a comma do not set names apart. Spellings
  // that sound alike, a surname alone or an initial give no more than “similar”. A bare legal form
  // matches nothing, or “GmbH” would hit half the register.
  it.each([
    ['Lenz Logistik GmbH', 'Lenz-Logistik', 'same'],
    ['Nagel, Sabine', 'Sabine Nagel', 'same'],
    ['Müller', 'Klaus Mueller', 'similar'],
    ['Druckerei Falck', 'Druckerei Falk GmbH & Co. KG', 'similar'],
    ['Auto-Haus Remstal', 'Autohaus Remstal GmbH', 'same'],
    ['Yıldız', 'YILDIZ', 'same'],
    ['Fa. Lenz Logistik', 'Lenz Logistik Gesellschaft mit beschränkter Haftung', 'same'],
    ['Dr. med. Eva Lindner', 'Dipl.-Ing. Eva Lindner', 'same'],
    ['Klaus Mayer', 'Meier, Klaus', 'similar'],
    ['Eheleute Weidner', 'Klaus Weidner', 'similar'],
    ['S. Nagel', 'Sabine Nagel', 'similar'],
    ['Filip Schmitt', 'Philipp Schmidt', 'similar'],
    ['Anna Hofer', 'Anna Becker', null],
    ['Иванов', 'Петров', null],
    ['GmbH', 'Falk GmbH', null],
  ])('compares %s with %s', (one, other, likeness) => {
    expect(compareNames(one, other)).toBe(likeness)
  })
})

it('keeps a case file whole while the mandate runs', async () => {
  const { id } = await lawyer.paper('Urteil Weidner')
  const trash = async () => (await lawyer.call('POST', `/documents/${id}/trash`, {})).status
  expect(await trash()).toBe(409)
  // Gets at the case through one of its deadlines; the route for the end of the mandate needs its
  // id.
  const file = (await book()).find(({ case: found }) => found?.name.startsWith('Weidner'))!.case!
  const today = todayIso()
  const end = (by: Archive, endedOn = today) =>
    by.call('POST', `/kanzlei/akten/${file.id}/mandatsende`, { endedOn })
  expect((await end(clerk)).status).toBe(403)
  // A mandate cannot end tomorrow. Today is the latest day that is tried and accepted.
  expect((await end(lawyer, addDays(todayIso(), 1))).status).toBe(422)
  // The papers are kept for six years from the end of that year: a mandate that ended on 10 March
  // 2026 gives 2032-12-31, and so does one that ended in December 2026.
  expect((await end(lawyer)).body).toMatchObject({
    mandateEndedOn: today,
    retentionUntil: `${Number(today.slice(0, 4)) + 6}-12-31`,
  })
  expect((await end(second, '2020-01-01')).status).toBe(409) // else the file's keeping would end years earlier
  // The same request that was refused above passes now that the mandate has ended.
  expect(await trash()).toBe(200)

  // Moves the clock 32 days on. Only Date is faked, since the requests to the server still need
  // real timers to finish.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 32 * 24 * 3_600_000 })
  // Registered before the next assertion, so the real clock comes back even if that one fails; the
  // tests below reckon with today.
  onTestFinished(() => void vi.useRealTimers())
  const later = await archiveOf(server, 'lawyer')
  // Although the paper has lain in the trash since then, the keeping period of the mandate still
  // holds it.
  expect(await later.get(`/documents/${id}/protection`)).toMatchObject({
    retention: { label: expect.stringContaining(`31.12.${Number(today.slice(0, 4)) + 6}`), running: true },
    purgeReview: null,
  })
})

it('begins no case file past the conflict check', async () => {
  // The ordinary way to begin a case is closed to a law office and points to the conflict check.
  // Other projects, such as the move below, are begun as before.
  const added = await clerk.call('POST', '/cases', { kind: 'case', name: 'Lenz Logistik' })
  expect([added.status, added.body.error.message]).toEqual([
    409,
    expect.stringContaining('Kollisionsprüfung'),
  ])
  expect((await clerk.call('POST', '/cases', { kind: 'project', name: 'Umzug' })).status).toBe(201)
})

it('checks an opponent who is entered among the details of a case file, as any new party', async () => {
  const files: { id: string; name: string }[] = await clerk.get('/cases')
  const { id } = files.find(({ name }) => name.startsWith('Weidner'))!
  const enter = (gegner: string) => clerk.call('PATCH', `/cases/${id}`, { meta: { details: { gegner } } })
  const file = () => clerk.get(`/kanzlei/akten/${id}`)
  // Kept for comparison: a refused opponent must leave the parties and the last check exactly as
  // they were.
  const before = await file()

  // Marion Seidel is a client in another file, so she cannot become the opponent here without a
  // release.
  expect(await enter('Marion Seidel')).toMatchObject({
    status: 409,
    body: { error: { code: 'not_cleared' } },
  })
  expect(await file()).toEqual(before)
  expect((await enter('Autohaus Remstal AG')).status).toBe(200)
  // The check names just the newcomer. It is clear although this very file already has Autohaus
  // Remstal GmbH against it.
  expect((await file()).conflictCheck).toMatchObject({
    verdict: 'clear',
    names: [{ name: 'Autohaus Remstal AG' }],
  })
  // Many files have the same one against them: that is told, and keeps nobody.
  expect((await enter('Peter Baumann')).status).toBe(200)
  expect((await file()).conflictCheck).toMatchObject({ verdict: 'review', hits: [{ foundRole: 'gegner' }] })

  // Who was released as a witness is not yet as an opponent.
  const party = { name: 'Bernd Pohl', role: 'beteiligter' }
  const asked = { names: [party], caseId: id }
  const { id: conflictCheckId } = (await lawyer.call('POST', '/kanzlei/kollision', asked)).body
  const decision = { decision: 'cleared', reason: 'Er sagt nur als Zeuge aus.' }
  await lawyer.call('POST', `/kanzlei/kollision/${conflictCheckId}/entscheiden`, decision)
  const taken = await clerk.call('POST', `/kanzlei/akten/${id}/beteiligte`, { party, conflictCheckId })
  expect(taken.status).toBe(200)
  // Bernd Pohl is a client elsewhere and was cleared in the role “beteiligter”. A party is the
  // same only if name and role agree, so that clearance does not carry over to “gegner”.
  expect((await enter('Bernd Pohl')).body.error.message).toContain('als Gegner auf')
})

it('keeps the check by a second person while there is one, and the settings to administrators', async () => {
  const settings = await lawyer.get('/kanzlei/settings')
  // Sends the whole settings with a few values replaced, so each refusal below is due to the one
  // value that differs.
  const save = (by: Archive, changes: object) =>
    by.call('PUT', '/kanzlei/settings', { ...settings, ...changes })
  expect((await save(clerk, { vorfristDays: 3 })).status).toBe(403)
  expect((await save(lawyer, { vorfristDays: 31 })).status).toBe(422)
  // There is a second lawyer who can check, so the rule of two people cannot be switched off.
  expect((await save(lawyer, { fourEyes: false })).status).toBe(409)
  expect((await save(lawyer, { vorfristDays: 10 })).body).toMatchObject({ vorfristDays: 10, canEdit: true })
})

it('marks the deadlines of the book that were entered before there was a mark', async () => {
  // Takes the mark out of the stored journal, which leaves deadlines as they were written before
  // it existed. The general list must show it again for those that stand in the book.
  await server.rewrite((journal) => journal.replaceAll(',"legal":true', ''))
  const [first] = await book('offen')
  const marked = (await lawyer.get('/deadlines')).filter(({ legal }: Deadline) => legal)
  expect(marked.map(({ id }: Deadline) => id)).toContain(first!.deadline.id)
})

it('tells the lawyers of a client whom the clerk took in, with the deadlines that are known', async () => {
  const forms: { id: string; name: string }[] = await clerk.get('/forms')
  const { id } = forms.find(({ name }) => name === 'Mandatsaufnahme')!
  const fristen = 'Widerspruch bis 05.01.2027'
  const data = { mandant: 'Yusuf Kaya', gegenstand: 'Mahnbescheid', fristen }
  const { document } = (await clerk.call('POST', `/forms/${id}/submissions`, { data })).body
  // The newest notification comes first. It repeats the deadlines as the clerk wrote them, so a
  // lawyer learns of them before anybody has entered one.
  expect((await lawyer.get('/notifications')).items[0]).toMatchObject({
    body: `Yusuf Kaya · ${fristen}`,
    href: `/dokument/${document.id}`,
  })
  // Until somebody has entered them, they stand on everybody's “Heute”.
  expect((await clerk.get('/today')).needsYou).toContainEqual(
    expect.objectContaining({ title: 'Fristen eintragen: Yusuf Kaya', detail: fristen }),
  )
})

it('keeps from a guest what the office notes about other clients', async () => {
  const id = (await clerk.get('/auth/me')).user.id
  const { id: folderId, caseId } = await lawyer.folder('Weidner ./. Autohaus Remstal')
  // She is named on the folder before she becomes a guest, so that she can still open this one
  // file.
  await lawyer.call('PUT', `/folders/${folderId}/rights`, { mode: 'people', people: [id] })
  await lawyer.call('PATCH', `/members/${id}`, { role: 'guest' })
  // The firm's day is refused as a whole, whereas the file below opens and merely keeps back its
  // conflict check, which may name other clients.
  const outgoing = await clerk.call('GET', `/kanzlei/ausgangskontrolle?day=${todayIso()}`)
  expect(outgoing.status).toBe(403)
  expect(await clerk.get(`/kanzlei/akten/${caseId}`)).toHaveProperty('conflictCheck', null)
})
