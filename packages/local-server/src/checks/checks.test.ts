/*
 * Runs the checks against one test server that is started once for all tests, with an owner and a
 * member signed in. Apart from the first test, which calls `checkInvoice` directly with a bare
 * record, they go through HTTP and read the result back from the document. The tests on `at` share
 * one paper, so whatever one of them leaves there is what the next one finds. Tests about
 * deadlines upload papers of their own and compare the due dates reckoned from them.
 */
import { addDays, addMonths, formatIsoDate, formatMention, todayIso } from '@vandrel/shared'
import type { FirmMember } from '@vandrel/shared/wire/people'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { checkInvoice } from './invoiceRequirements'

let server: TestServer
let owner: Archive
let member: Archive
let at: string
let colleague: FirmMember
beforeAll(async () => {
  server = await startTestServer()
  ;[owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
  at = `/documents/${(await owner.paper('Beschlagzentrum Vogt 4410')).id}`
  // `isMe` depends on who asks, so the member fetches the list and picks their own entry from it.
  colleague = (await member.get('/members')).items.find(({ isMe }: FirmMember) => isMe)
})
afterAll(() => server.stop())

// 250 € still counts as small because the limit is inclusive. One cent more adds the recipient,
// the number, the day of service and the net amount.
it.each([
  [250, ['Rechnungssteller', 'Rechnungsdatum', 'Rechnungsbetrag']],
  [
    250.01,
    [
      'Rechnungssteller',
      'Empfänger',
      'Rechnungsdatum',
      'Rechnungsnummer',
      'Leistungsdatum',
      'Nettobetrag',
      'Rechnungsbetrag',
    ],
  ],
])('names what an invoice of %s € lacks', (amountGross, missing) => {
  // With no facts at all, these words alone meet two requirements: `19 % MwSt` the tax and
  // `Steuernummer` the tax number. Neither label may therefore turn up in the lists above.
  const text = 'inkl. 19 % MwSt.\nSteuernummer 65/000/00000'
  expect(
    checkInvoice({ docType: 'rechnung', status: 'filed', facts: [], amountGross }, text).missing,
  ).toEqual(missing)
})

it('keeps a day of receipt and a month set by hand, and goes back to its own', async () => {
  // Both answers are kept from before any change, as the state that the last steps must bring
  // back.
  const [before, automatic] = [await owner.get(at), await owner.get(`${at}/booking-period`)]
  await owner.call('PUT', `${at}/received`, { date: '2024-02-29' })
  await owner.call('PUT', `${at}/booking-period`, { period: '2024-01' })
  expect((await owner.get(at)).receivedAt).toMatch(/^2024-02-29/)
  expect((await owner.call('POST', `${at}/stamps`, { kind: 'received' })).body.date).toBe('2024-02-29')
  // The stamp was set with the 29th. Moving the receipt must move that same stamp, so the list
  // still has exactly one item.
  await owner.call('PUT', `${at}/received`, { date: '2024-02-28' })
  expect((await owner.get(`${at}/stamps`)).items).toMatchObject([{ date: '2024-02-28' }])
  expect(await owner.get(`${at}/booking-period`)).toEqual({ period: '2024-01', source: 'manual' })

  // The receipt goes back first, since the automatic period rests on it when the paper has no date
  // of its own.
  await owner.call('PUT', `${at}/received`, { date: null })
  expect((await owner.get(at)).receivedAt).toBe(before.receivedAt)
  expect((await owner.call('PUT', `${at}/booking-period`, { period: null })).body).toEqual(automatic)
})

// In the first case the notice is dated day -10 and counts as arrived four days later, on day -6,
// so the month runs from there until a receipt is entered. In the second the text prints an end
// date, which no receipt may move.
it.each([
  [
    'Einspruch ist innerhalb eines Monats möglich.',
    addMonths(addDays(todayIso(), -6), 1),
    addMonths(todayIso(), 1),
  ],
  ['Einspruch bis 05.02.2031, also binnen eines Monats.', '2031-02-05', '2031-02-05'],
])('counts from when a notice came only what counts from then: %s', async (text, asRead, asReceived) => {
  const noticeDay = formatIsoDate(addDays(todayIso(), -10))
  const { id } = await owner.upload(`Finanzamt Köln\nBescheid\nDatum: ${noticeDay}\n${text}`)
  // Enters or clears the day of receipt, then reads the due date anew from the stored document.
  const dueWhenReceived = async (date: string | null) => {
    await owner.call('PUT', `/documents/${id}/received`, { date })
    return (await owner.get(`/documents/${id}`)).deadlines[0].dueDate
  }
  // The order matters: clearing the day afterwards shows that the first reckoning comes back and
  // isn't lost.
  expect(await dueWhenReceived(todayIso())).toBe(asReceived)
  expect(await dueWhenReceived(null)).toBe(asRead)
})

// At 10 days the deadline is still running, and one already done must stay done although its date
// moves. At 45 days the month counted from day -41 has ended, yet a receipt of today must leave
// one open deadline.
it.each([
  ['keeps an objection done', 10, 'done'],
  ['gives time to object to a notice whose own time was over', 45, 'open'],
])('%s when a later day of receipt is entered', async (_what, age, status) => {
  const noticeDay = formatIsoDate(addDays(todayIso(), -age))
  const { id, deadlines } = await owner.upload(
    `Finanzamt Köln\nBescheid\nDatum: ${noticeDay}\nEinspruch ist innerhalb eines Monats möglich.`,
  )
  for (const one of deadlines) await owner.call('PATCH', `/deadlines/${one.id}`, { status: 'done' })
  await owner.call('PUT', `/documents/${id}/received`, { date: todayIso() })
  const after = (await owner.get(`/documents/${id}`)).deadlines
  expect(after).toMatchObject([{ dueDate: addMonths(todayIso(), 1), status }])
})

// All three get 05.01.2031 as their new day. The notice gives 09.01. plus a month, so 09.02.; the
// first invoice gives 05.01. plus 14 days, so 19.01.; the second keeps its printed 20.01.
it.each([
  [
    'Finanzamt Köln\nBescheid\nDatum: 05.01.2021\nEinspruch ist innerhalb eines Monats möglich.',
    '2031-02-09',
  ],
  ['Ott GmbH\nRechnung Nr. 7\nRechnungsdatum: 02.01.2031\nBrutto 90,00\nZahlbar in 14 Tagen', '2031-01-19'],
  [
    'Ott GmbH\nRechnung Nr. 8\nRechnungsdatum: 02.01.2031\nBrutto 90,00\nZahlbar bis 20.01.2031',
    '2031-01-20',
  ],
])('reckons anew when the day of a paper is corrected: %s', async (text, dueDate) => {
  const { id, facts } = await owner.upload(text)
  // A notice and an invoice keep their day under different keys, and the correction goes to
  // whichever the upload produced.
  const ownDay = facts.find(({ key }) => key === 'notice_date' || key === 'invoice_date')!
  await owner.call('PATCH', `/facts/${ownDay.id}`, { valueText: '05.01.2031' })
  expect((await owner.get(`/documents/${id}`)).deadlines).toMatchObject([{ dueDate, status: 'open' }])
})

it('asks for what an export lacks until the answer stands among the facts', async () => {
  expect((await owner.get(`${at}/needs?need=datev`)).missing).toMatchObject([{ key: 'cost_center' }])
  const answer = await owner.call('POST', `${at}/needs`, { need: 'datev', values: { cost_center: '4200' } })
  expect(answer.body).toEqual({ question: null, missing: [] })
  // Answers are appended behind the existing facts, which is why the last one is checked.
  expect((await owner.get(at)).facts.at(-1)).toMatchObject({ valueText: '4200', source: 'user' })
})

it('lets only the one who was asked decide a review, and shows the outcome', async () => {
  const { id } = (
    await owner.call('POST', `${at}/reviews`, {
      target: { kind: 'user', id: colleague.userId },
      comment: 'Eilt',
    })
  ).body
  // The owner asked for the review but wasn't asked to decide it, so the task is answered as not
  // found. The later `rejected` shows that this attempt changed nothing.
  expect((await owner.call('POST', `/tasks/${id}/action`, { actionId: 'approve' })).status).toBe(404)
  await member.call('POST', `/tasks/${id}/action`, { actionId: 'reject' })
  expect((await owner.get(`${at}/reviews`)).items).toMatchObject([
    { status: 'rejected', targetName: colleague.name, comment: 'Eilt' },
  ])
})

it('tells a colleague of a note, and names a paper, only where they may see the paper', async () => {
  // A payslip from the table `Personal` serves as the paper that the member may not see.
  const payslip = (await owner.table('Personal')).items[0]!.document
  const note = { body: `Schau mal, ${formatMention({ kind: 'person', id: colleague.userId })}` }
  // The same note goes to two papers. The mention counts on the one the colleague can see and is
  // dropped on the payslip.
  expect((await owner.call('POST', `${at}/notes`, note)).body.mentions).toEqual([{ name: colleague.name }])
  expect((await owner.call('POST', `/documents/${payslip.id}/notes`, note)).body.mentions).toEqual([])

  // Asked by the member, the reference comes back with a neutral label in place of the paper's
  // title.
  const resolved = await member.call('POST', '/mentions/resolve', {
    refs: [{ kind: 'document', id: payslip.id }],
  })
  expect(resolved.body.items).toMatchObject([{ access: false, label: 'kein Zugriff' }])
})
