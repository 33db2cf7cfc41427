/*
 * Drives the whole life of offers and invoices over HTTP: drafting, finalizing, deriving,
 * cancelling, crediting, dunning and payment through imported bank tables. Tests share one server
 * and one owner session, so number ranges, company settings, base rates and overdue invoices carry
 * over from one to the next. Several tests compare the complete dunning list, so a test that makes
 * an overdue invoice has to end with it paid, credited or cancelled. Many sums go back to the
 * standard draft of 1201.24 gross, from which partial invoices, credits and interest are worked
 * out.
 */
import { addDays, computeInvoiceTotals, docPlainText, positionSums, toCents, todayIso } from '@vandrel/shared'
import type { MatchSuggestion } from '@vandrel/shared/wire/bank'
import type { DatevPreview } from '@vandrel/shared/wire/datev'
import type { Fact } from '@vandrel/shared/wire/documents'
import type {
  DunningDraft,
  DunningItem,
  EditorDoc,
  EditorDocMeta,
  InvoiceChainEntry,
} from '@vandrel/shared/wire/editor'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { halfYearOf } from './interest'

let server: TestServer
let office: Archive
beforeAll(async () => {
  server = await startTestServer()
  office = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

const today = todayIso()
const year = today.slice(0, 4)
/**
 * Gives the body without looking at the status, so a refusal surfaces later as a missing field.
 * Tests that expect a refusal use office.call and read the status.
 */
const post = async (path: string, body: object = {}) => (await office.call('POST', path, body)).body
const finalize = async ({ id }: EditorDoc): Promise<EditorDoc> => (await post(`/invoices/${id}/finalize`)).doc
/**
 * Makes a new draft that follows from a finalized document; percent matters for partial invoices.
 */
const derive = (from: EditorDoc, billingType: string, percent?: number): Promise<EditorDoc> =>
  post(`/invoices/${from.id}/derive`, { billingType, percent })
/**
 * The complete list of what can be dunned now, not just the invoices of the current test.
 */
const items = async (): Promise<DunningItem[]> => (await office.get('/invoices/dunning')).items

function draft(kind: 'offer' | 'invoice', meta: EditorDocMeta = {}): Promise<EditorDoc> {
  // Two tax rates and a half cent on purpose. 2 × 500 is 1000 net and 1190 gross. 0.5 × 20.99 is
  // 10.495, rounded to 10.50, with 7 % tax of 0.74 that makes 11.24. Together 1201.24; rounding
  // just at the end would give a cent less.
  const positions = [
    { description: 'Regal', quantity: 2, unit: 'Stk', unitPrice: 500 },
    { description: 'Aufbauheft', quantity: 0.5, unit: 'Stk', unitPrice: 20.99, vatRate: 7 },
  ]
  const recipient = 'Anna Hofer\nRebenweg 18'
  // What a test passes in meta replaces the defaults whole, positions included.
  return post('/editor-docs', { kind, meta: { recipient, serviceDate: today, positions, ...meta } })
}

it('numbers without gaps: not for a refused invoice, once for a repeated request, in turn for two at once', async () => {
  // One line is no postal address, and the empty string overrides the default date of service.
  const unready = await draft('invoice', { recipient: 'Anna Hofer', serviceDate: '' })
  expect((await office.get(`/invoices/${unready.id}/check`)).missing).toEqual([
    'Die Anschrift des Empfängers',
    'Das Leistungsdatum',
  ])
  expect((await office.call('POST', `/invoices/${unready.id}/finalize`)).status).toBe(422)

  // Works because no number of this range has been issued yet. A test above this one that
  // finalizes an invoice would fix the prefix first and break the expectations below.
  await office.call('PUT', '/invoices/number-ranges/rechnung', { prefix: 'tk', nextSeq: 340 })
  const [one, other] = [await draft('invoice'), await draft('invoice')]
  // The same draft is finalized twice at once, next to another one. Both requests for it must give
  // one number, and the set of three results must hold just 0340 and 0341. Which draft gets which
  // is left open.
  const finals = await Promise.all([one, one, other].map(finalize))
  expect(finals[0]!.meta.number).toBe(finals[1]!.billing?.number)
  expect(new Set(finals.map(({ meta }) => meta.number))).toEqual(
    new Set([`TK-${year}-0340`, `TK-${year}-0341`]),
  )
  expect(await office.get('/invoices/number-ranges/check')).toMatchObject({ ok: true })

  // Once numbers are issued, a new prefix is ignored without an error and the range stays at TK.
  // Setting the counter back is refused, since it would hand out numbers twice.
  const changed = await office.call('PUT', '/invoices/number-ranges/rechnung', { prefix: 'NEU' })
  expect(changed.body).toMatchObject({ prefix: 'TK', nextNumber: `TK-${year}-0342`, issued: 2 })
  expect((await office.call('PUT', '/invoices/number-ranges/rechnung', { nextSeq: 1 })).status).toBe(422)

  // A finalized invoice can be neither changed nor deleted. Exporting it gives the document filed
  // when it was finalized, not a second one.
  const { id, version, billing } = finals[0]!
  expect((await office.call('PUT', `/editor-docs/${id}`, { version, title: 'anders' })).status).toBe(423)
  expect((await office.call('DELETE', `/editor-docs/${id}`)).status).toBe(423)
  expect((await post(`/editor-docs/${id}/export`)).document.id).toBe(billing?.pdfDocumentId)
  expect(await office.get(`/documents/${billing?.pdfDocumentId}`)).toMatchObject({
    docType: 'rechnung',
    status: 'filed',
    amountGross: 1201.24,
  })
})

it('issues an offer with options, but none whose total lacks a line for its quantity "1/2"', async () => {
  // "nach Bedarf" and a missing quantity are allowed as options without a sum. "1 1/2", "½" and
  // "pauschal" are not: they stand beside a price but cannot be multiplied, so the total would
  // lack a line the customer expects in it.
  const positions = ['1 1/2', 'nach Bedarf', null, '½', 1, 'pauschal'].map((quantity) => ({
    description: 'Montage',
    quantity,
    unit: 'Tage',
    unitPrice: 480,
  }))
  const { id } = await draft('offer', { positions })
  expect((await office.get(`/invoices/${id}/check`)).missing).toEqual([
    'Menge oder Preis bei Position 1, 4, 6',
  ])
  expect((await office.call('POST', `/invoices/${id}/finalize`)).status).toBe(422)
})

it('knows a customer by name, however the letter addresses them', async () => {
  // Two lines, but the first is a form of address, so what remains is a name without a street.
  const { missing } = await office.get(
    `/invoices/${(await draft('invoice', { recipient: 'Herrn\nUwe Schuster' })).id}/check`,
  )
  expect(missing).toEqual(['Die Anschrift des Empfängers'])

  // The space after "Frau" is deliberate: the form of address must be recognised in spite of it,
  // or it would end up as the customer's name in title and facts.
  const { billing } = await finalize(
    await draft('invoice', { recipient: 'Frau \nHilde Maurer\nWeinbergweg 3' }),
  )
  const { title, facts } = await office.get(`/documents/${billing!.pdfDocumentId}`)
  expect(title).toMatch(/, Hilde Maurer$/)
  expect(facts).toContainEqual(expect.objectContaining({ key: 'recipient', valueText: 'Hilde Maurer' }))
})

it('keeps what an order is about in the subject of all that follows it', async () => {
  // Each document is derived from the one before, so a prefix that was added and not replaced
  // would pile up along the chain.
  const offer = await finalize(await draft('offer', { subject: 'Getriebe, K-GB 77' }))
  const confirmation = await finalize(await derive(offer, 'auftragsbestaetigung'))
  const partial = await finalize(await derive(confirmation, 'abschlagsrechnung', 30))
  const closing = await finalize(await derive(partial, 'schlussrechnung'))
  const { doc: cancellation } = await post(`/invoices/${closing.id}/cancel`)
  const subjects = [confirmation, partial, closing, cancellation].map(({ meta }) => meta.subject)
  expect(subjects).toEqual([
    'Auftragsbestätigung: Getriebe, K-GB 77',
    'Abschlagsrechnung: Getriebe, K-GB 77',
    'Schlussrechnung: Getriebe, K-GB 77',
    'Stornorechnung: Getriebe, K-GB 77',
  ])
  // A leading "Angebot" is swapped where the rest still holds for an invoice. With a sum behind it
  // the old subject is quoted instead, because "Rechnung über 12.000 €" would state the offer's
  // sum as the invoice's own.
  for (const [subject, following] of [
    ['Angebot', 'Rechnung'],
    ['Angebot für Ihre Küche', 'Rechnung für Ihre Küche'],
    ['Angebot über 12.000 €', 'Rechnung: Angebot über 12.000 €'],
  ]) {
    const source = await finalize(await draft('offer', { subject }))
    expect((await derive(source, 'rechnung')).meta.subject).toBe(following)
  }
})

it('leads from an offer over a partial invoice to the final one, and undoes that to the cent', async () => {
  // Counted in cents and as a difference, because invoices of other tests fall into the same
  // month.
  const booked = async () => toCents((await office.get(`/datev/preview?month=${today.slice(0, 7)}`)).total)
  const before = await booked()
  const { id: caseId } = await post('/cases', { name: 'Regalwand', kind: 'project' })
  const order = await draft('offer')
  const { version } = order
  // The offer goes into the case before it is finalized, and what is derived from it is expected
  // to be counted there too.
  await office.call('PUT', `/editor-docs/${order.id}`, { version, caseId })
  const offer = await finalize(order)
  const partial = await finalize(await derive(offer, 'abschlagsrechnung', 30))
  const closing = await finalize(await derive(partial, 'schlussrechnung'))
  // 30 % of 1201.24 is 360.37, which leaves 840.87. The final invoice states the whole order as
  // gross, yet case and bookkeeping must arrive at 1201.24 and not at 1561.61, which would count
  // the partial invoice twice.
  expect(computeInvoiceTotals(closing.meta)).toMatchObject({ gross: 1201.24, prepaid: 360.37, due: 840.87 })
  const { totals, deadlines } = await office.get(`/cases/${caseId}`)
  expect(totals.outgoingGross).toBe(1201.24)
  expect(deadlines.map(({ amount }: Deadline) => amount).sort()).toEqual([360.37, 840.87])
  expect((await booked()) - before).toBe(120_124)

  // The final invoice has taken the partial one off, so it has to be cancelled first. The refusal
  // names its number.
  const refused = await office.call('POST', `/invoices/${partial.id}/cancel`)
  expect([refused.status, refused.body.error.message]).toEqual([
    422,
    expect.stringContaining(closing.meta.number!),
  ])

  const { doc: cancellation, number } = await post(`/invoices/${closing.id}/cancel`)
  // The cancellation is filed with the full gross, while its text speaks of the remaining 840.87.
  // The tax in that rest is 190.74 for the order less 57.22 from the partial invoice, so 133.52.
  expect((await office.get(`/documents/${cancellation.billing.pdfDocumentId}`)).amountGross).toBe(-1201.24)
  expect(docPlainText(cancellation.content)).toContain(
    'Aufgehoben ist der Rest von 840,87\xa0€, darin 133,52\xa0€',
  )
  // Cancelling again gives back the same cancellation and uses up no further number.
  expect((await post(`/invoices/${closing.id}/cancel`)).number).toBe(number)
  expect(
    (await office.call('POST', `/invoices/${closing.id}/derive`, { billingType: 'gutschrift' })).status,
  ).toBe(422)
  // What remains is the partial invoice, which still stands.
  expect((await office.get(`/cases/${caseId}`)).totals.outgoingGross).toBe(360.37)
  expect((await booked()) - before).toBe(36_037)

  const chain: InvoiceChainEntry[] = await office.get(`/invoices/${partial.id}/chain`)
  expect(chain.map(({ billingType, status, current }) => [billingType, status, current])).toEqual([
    ['angebot', 'final', false],
    ['abschlagsrechnung', 'final', true],
    ['schlussrechnung', 'cancelled', false],
    ['stornorechnung', 'final', false],
  ])
})

it('takes an offer that is filed into its project later for the offer of that project', async () => {
  const offer = await finalize(await draft('offer'))
  const { id: caseId } = await post('/cases', { name: 'Balkon Weber', kind: 'project' })
  // The case is set on the filed PDF, not on the editor document. It has to reach the editor
  // document as well, since the project looks for its offer there and later invoices take their
  // case from it.
  await office.call('PATCH', `/documents/${offer.billing!.pdfDocumentId}`, { caseId })
  expect((await office.get(`/editor-docs/${offer.id}`)).caseId).toBe(caseId)
  expect((await office.get(`/bau/projects/${caseId}/aufmass`)).offerId).toBe(offer.id)
  await finalize(await derive(offer, 'rechnung'))
  expect((await office.get(`/cases/${caseId}`)).totals.outgoingGross).toBe(1201.24)
})

it('makes no invoice from an offer that was marked as invalid', async () => {
  const offer = await finalize(await draft('offer'))
  // Marked in the archive, not in the editor: the offer itself must learn of it, otherwise it
  // could still be billed.
  await post(`/documents/${offer.billing!.pdfDocumentId}/void`, { reason: 'Preis falsch' })
  expect((await office.get(`/editor-docs/${offer.id}`)).billing.status).toBe('cancelled')
  const [step] = await office.get(`/editor-docs/${offer.id}/history`)
  expect(step.label).toBe('Ungültig: Preis falsch')
  const derived = await office.call('POST', `/invoices/${offer.id}/derive`, { billingType: 'rechnung' })
  expect(derived.status).toBe(422)
})

it('keeps a partial invoice from being thrown away in the archive, where it would still be taken off the final one', async () => {
  const partial = await finalize(await derive(await finalize(await draft('offer')), 'abschlagsrechnung', 30))
  const id = partial.billing!.pdfDocumentId!
  // Each way of changing the filed PDF is tried: marking it invalid, overwriting its sum, changing
  // its type and emptying its due date. All are refused with 409, because the final invoice takes
  // its deduction from a partial invoice that must not disappear behind its back.
  const voided = await office.call('POST', `/documents/${id}/void`, { reason: 'falsch' })
  expect([voided.status, voided.body.error.message]).toEqual([409, expect.stringContaining('storniere sie')])
  const { facts } = await office.get(`/documents/${id}`)
  const sum = facts.find(({ key }: Fact) => key === 'total_gross')
  const overwritten = await office.call('PATCH', `/facts/${sum.id}`, { valueText: '1,00' })
  const renamed = await office.call('PATCH', `/documents/${id}`, { docType: 'angebot' })
  const emptied = await office.call('PATCH', `/documents/${id}/fields`, { due_date: null })
  expect([overwritten.status, renamed.status, emptied.status]).toEqual([409, 409, 409])
  // A bulk request does not fail as a whole; what may not go is listed under skipped.
  expect(await post('/documents/trash-many', { ids: [id], confirm: true })).toMatchObject({
    trashed: [],
    skipped: [{ id }],
  })
})

it('taxes a partial invoice as its order is taxed, and issues no final invoice that was derived before it', async () => {
  // 1000 at 7 % is 1070 gross, so half of it is 535. With the usual 19 % it would be 595.
  const positions = [{ description: 'Chronik', quantity: 1, unit: 'Stk', unitPrice: 1000, vatRate: 7 }]
  const offer = await finalize(await draft('offer', { positions }))
  // Drafted before the partial invoice exists, so it contains no deduction. Issuing it later would
  // ask for the 535 a second time.
  const early = await derive(offer, 'schlussrechnung')
  const partial = await finalize(await derive(offer, 'abschlagsrechnung', 50))
  expect(computeInvoiceTotals(partial.meta).gross).toBe(535)

  expect((await office.call('POST', `/invoices/${early.id}/finalize`)).status).toBe(422)
  for (const type of ['rechnung', 'schlussrechnung'])
    expect(computeInvoiceTotals((await derive(offer, type)).meta).due).toBe(535)

  // The reverse case: this draft does deduct the partial invoice, but the final invoice below
  // deducts it first. It must not be taken off twice, so the draft is refused, and one derived
  // afterwards asks for the full 1070.
  const besides = await derive(offer, 'rechnung')
  await finalize(await derive(offer, 'schlussrechnung')) // settles the partial invoice
  expect((await office.call('POST', `/invoices/${besides.id}/finalize`)).status).toBe(422)
  const extra = await finalize(await derive(offer, 'rechnung'))
  expect(computeInvoiceTotals(extra.meta).due).toBe(1070)
})

it('files an order confirmation with the gross sum of its offer, and asks it for no end', async () => {
  const offer = await finalize(await draft('offer'))
  const derived = await derive(offer, 'auftragsbestaetigung')
  // No warning at all may appear, as a confirmation is neither paid nor settled.
  expect((await office.get(`/invoices/${derived.id}/check`)).warnings).toEqual([])
  const confirmation = await finalize(derived)
  const filed = await Promise.all(
    [offer, confirmation].map(({ billing }) => office.get(`/documents/${billing?.pdfDocumentId}`)),
  )
  expect(filed.map(({ amountGross }) => amountGross)).toEqual([1201.24, 1201.24])
})

it.each(['auftragsbestaetigung', 'abschlagsrechnung'])(
  'says before it finishes a second %s that a colleague has just made one',
  async (type) => {
    const offer = await finalize(await draft('offer'))
    // Both drafts exist before either is finalized. The late one was made without knowledge of the
    // other, so its check has to name the number issued meanwhile.
    const [late, first] = [await derive(offer, type, 30), await derive(offer, type, 30)]
    const { meta } = await finalize(first)
    const warningsOf = async ({ id }: EditorDoc) =>
      (await office.get(`/invoices/${id}/check`)).warnings.join()
    expect(await warningsOf(late)).toContain(meta.number)
    expect(await warningsOf(await derive(offer, type, 30))).toBe('') // the next one is made on purpose
  },
)

it('bills an order once where several drafted its invoice, and again only for extra work', async () => {
  const offer = await finalize(await draft('offer'))
  // A partial invoice and a full one, both drafted before the order is billed in full. Either
  // would bill the same work again, so they are blocked and not merely warned about.
  const drafts = [await derive(offer, 'abschlagsrechnung', 30), await derive(offer, 'rechnung')]
  const invoice = await finalize(await derive(offer, 'rechnung'))
  const checkOf = ({ id }: EditorDoc) => office.get(`/invoices/${id}/check`)
  for (const late of drafts) {
    expect((await checkOf(late)).missing).toEqual([expect.stringContaining(invoice.meta.number!)])
    expect((await office.call('POST', `/invoices/${late.id}/finalize`)).status).toBe(422)
  }
  // Derived after the invoice, the same kind of document is allowed, as it may be for extra work.
  // The number then moves from missing to warnings.
  const { missing, warnings } = await checkOf(await derive(offer, 'rechnung'))
  expect([missing, warnings[0]]).toEqual([[], expect.stringContaining(invoice.meta.number!)])
  await post(`/invoices/${invoice.id}/cancel`)
  // With the invoice cancelled nothing has been billed any more, and the old draft becomes usable
  // again.
  expect((await checkOf(drafts[1]!)).missing).toEqual([])
})

it('duns only what a credit note leaves open, and all again once that is cancelled', async () => {
  // Dated 19 days back with 14 days to pay, so it has been overdue for 5 days.
  const invoice = await finalize(await draft('invoice', { date: addDays(today, -19), paymentDays: 14 }))
  expect(invoice.meta.dueDate).toBe(addDays(today, -5))
  const open = async () => (await items()).map(({ amount }) => amount)
  const { id, version, meta } = await derive(invoice, 'gutschrift')
  // A credit note asks for no money, so the term of the invoice must not be copied along.
  expect(meta.paymentDays).toBeUndefined()
  // One shelf of 500 net is 595 gross, and the second position is dropped: 1201.24 less 595 leaves
  // 606.24.
  const oneShelf = { ...meta, positions: [{ ...meta.positions![0], quantity: 1 }] }
  await finalize((await office.call('PUT', `/editor-docs/${id}`, { version, meta: oneShelf })).body)
  expect(await open()).toEqual([606.24])

  const { doc: cancellation } = await post(`/invoices/${id}/cancel`)
  // The reversal of a credit note keeps the type "gutschrift" and has a negative sum in the
  // archive. In the DATEV preview such a reversal counts as positive instead, as the test of
  // double refunds shows.
  expect(await office.get(`/documents/${cancellation.billing.pdfDocumentId}`)).toMatchObject({
    docType: 'gutschrift',
    amountGross: -595,
    folder: { name: 'Ausgangsrechnungen' }, // where whoever adds them up finds it
  })
  expect(await open()).toEqual([1201.24])

  // The first credit covers the whole invoice, so a further one exceeds it. That is a warning in
  // the check, and the invoice is gone from the dunning list.
  await finalize(await derive(invoice, 'gutschrift'))
  const { warnings } = await office.get(`/invoices/${(await derive(invoice, 'gutschrift')).id}/check`)
  expect(warnings.join()).toContain('mehr, als die Rechnung')
  expect(await open()).toEqual([])
})

it('takes a credit note off what a final invoice still asks for, and nothing else', async () => {
  const dueDate = addDays(today, -10)
  // 3500 net is 4165 gross. 40 % of it, 1666, is billed first, so the final invoice asks for 2499.
  // The credit of 595 leaves 1904, in the dunning list and in the deadline alike.
  const positions = [{ description: 'Fenster', quantity: 1, unit: 'Stk', unitPrice: 3500 }]
  const offer = await finalize(await draft('offer', { positions }))
  await finalize(await derive(offer, 'abschlagsrechnung', 40))
  const { id, version, meta } = await derive(offer, 'schlussrechnung')
  // The due date is moved into the past so that the final invoice turns up for dunning; the
  // partial one keeps its default and does not.
  const closing = await finalize(
    (await office.call('PUT', `/editor-docs/${id}`, { version, meta: { ...meta, dueDate } })).body,
  )

  const credit = await derive(closing, 'gutschrift')
  const given = { ...credit.meta, positions: [{ ...positions[0], unitPrice: 500 }] }
  const note = await finalize(
    (await office.call('PUT', `/editor-docs/${credit.id}`, { version: credit.version, meta: given })).body,
  )
  // The credit note must not inherit the deduction of the partial invoice, or its total would
  // differ from its 595.
  expect(positionSums(note.meta)?.lines.at(-1)).toMatchObject({ label: 'Gesamtbetrag', amount: 595 })
  const documentId = closing.billing!.pdfDocumentId
  expect(await items()).toMatchObject([{ documentId, amount: 1904 }])
  const [deadline] = (await office.get('/deadlines')).filter(
    ({ document }: Deadline) => document?.id === documentId,
  )
  expect(deadline.amount).toBe(1904)

  const refused = await office.call('POST', `/invoices/${closing.id}/cancel`)
  expect([refused.status, refused.body.error.message]).toEqual([
    422,
    expect.stringContaining(note.meta.number!),
  ])
  // The order counts: the credit note refers to the final invoice and has to go first. Afterwards
  // the dunning list is empty for the tests that follow.
  await post(`/invoices/${note.id}/cancel`)
  await post(`/invoices/${closing.id}/cancel`)
  expect(await items()).toEqual([])
})

it('gives nothing back twice, and ends with nothing open or counted', async () => {
  const offer = await finalize(await draft('offer'))
  await finalize(await derive(offer, 'abschlagsrechnung', 40))
  const closing = await finalize(await derive(offer, 'schlussrechnung'))
  // Both credit notes are drafted while the invoice is still fully open, so neither draft knows of
  // the other.
  const [credit, second] = [await derive(closing, 'gutschrift'), await derive(closing, 'gutschrift')]
  const note = await finalize(credit)
  const statusOfPayment = async () =>
    (await office.get(`/documents/${closing.billing!.pdfDocumentId}`)).deadlines.map(
      ({ status }: { status: string }) => status,
    )
  // A credit over the full sum settles the payment deadline, and cancelling the credit opens it
  // again.
  expect(await statusOfPayment()).toEqual(['done'])

  const { doc: cancellation } = await post(`/invoices/${note.id}/cancel`)
  expect(await statusOfPayment()).toEqual(['open'])
  const { bookings }: DatevPreview = await office.get(`/datev/preview?month=${today.slice(0, 7)}`)
  const bookedFor = ({ billing }: EditorDoc) =>
    bookings.find(({ documentId }) => documentId === billing?.pdfDocumentId)?.amount
  // Note and reversal cancel each other out in the bookkeeping, at the full gross of the order and
  // not at the rest the final invoice asked for.
  expect([note, cancellation].map(bookedFor)).toEqual([-1201.24, 1201.24])

  await post(`/invoices/${closing.id}/cancel`)
  // The cancellation has already taken the invoice back, so a credit note on top would return the
  // same money again.
  const refused = await office.call('POST', `/invoices/${second.id}/finalize`)
  expect([refused.status, refused.body.error?.message]).toEqual([422, expect.stringContaining('zweimal')])
})

/**
 * Enters a rate for every half year that an invoice overdue for up to 365 days touches; interest
 * starts the day after the due date, hence 364. The steps are shorter than a half year, so none is
 * skipped. Several days fall into the same half year and just write the same rate again.
 */
async function saveBaseRates() {
  for (const daysAgo of [364, 270, 180, 90, 0])
    await office.call('PUT', '/invoices/base-rates', {
      validFrom: halfYearOf(addDays(today, -daysAgo)),
      rate: 5,
    })
}

it('duns what is overdue, one level at a time and with interest once the base rates are known', async () => {
  const dueDate = addDays(today, -365)
  // Two invoices equally overdue, one of them cancelled: the list below must contain the other one
  // alone.
  const [overdue, cancelled] = [
    await finalize(await draft('invoice', { dueDate })),
    await finalize(await draft('invoice', { dueDate })),
  ]
  await post(`/invoices/${cancelled.id}/cancel`)
  const documentId = overdue.billing?.pdfDocumentId
  expect(await items()).toMatchObject([
    {
      documentId,
      daysOverdue: 365,
      nextLevel: 'Zahlungserinnerung',
      interest: { missingRateFrom: halfYearOf(addDays(dueDate, 1)) },
    },
  ])

  await saveBaseRates()
  // A base rate of 5 plus 5 points makes 10 %, and a full year on 1201.24 gives 120.12.
  expect((await items())[0]?.interest).toMatchObject({ amount: 120.12, missingRateFrom: null })
  await receive(overdue, '1001,24', addDays(today, -100)) // bore interest for 265 days
  // Interest is split at the payment: 1001.24 for 265 days gives 72.69, the remaining 200 for 365
  // days gives 20.00, together 92.69.
  expect(await items()).toMatchObject([{ amount: 200, interest: { amount: 92.69 } }])

  const { created } = await post('/invoices/dunning/run', { confirm: true })
  expect(created).toMatchObject([
    { level: 'Zahlungserinnerung', doc: { meta: { recipient: overdue.meta.recipient } } },
  ])
  // The reminder has just been written, so the next level is not due yet.
  expect((await office.call('POST', `/invoices/dunning/${documentId}/draft`)).status).toBe(409)
  // Whoever ticks off "Zahlungseingang" has seen the money.
  const [deadline] = (await office.get(`/documents/${documentId}`)).deadlines
  // The number is both the expected length of the list and the flag for the note on the reminder.
  // Ticked off, the invoice leaves the list and its reminder is outdated; reopened, both are taken
  // back.
  for (const [status, dunned] of Object.entries({ done: 0, open: 1 })) {
    await office.call('PATCH', `/deadlines/${deadline.id}`, { status })
    expect(await items()).toHaveLength(dunned)
    const { outdated } = await office.get(`/editor-docs/${created[0].doc.id}`)
    expect(outdated).toEqual(dunned ? null : expect.stringContaining('ist inzwischen bezahlt'))
  }
  // Clears the list for the tests below, which compare it in full.
  await post(`/invoices/dunning/${documentId}/paid`)
  expect(await items()).toEqual([])
})

it('hints at a draft whose tax is not that of the firm, whichever of the two has changed', async () => {
  // One draft for a small business and one with tax, while the firm is still set to charge tax.
  // Switching the setting must swap the hints without either draft being touched.
  const [without, withTax] = [await draft('invoice', { smallBusiness: true }), await draft('invoice')]
  const hints = async () => {
    const checks = [without, withTax].map(({ id }) => office.get(`/invoices/${id}/check`))
    return (await Promise.all(checks)).map(({ warnings }) => /Kleinunternehmer/.test(warnings.join()))
  }
  expect(await hints()).toEqual([true, false])
  await office.call('PATCH', '/settings/company', { smallBusiness: true })
  expect(await hints()).toEqual([false, true])
  // The setting belongs to the shared server; left on, it would put this hint into the checks of
  // later tests.
  await office.call('PATCH', '/settings/company', { smallBusiness: false })
})

it('asks for the reason of an invoice without tax', async () => {
  // The reason may stand in the free text below the positions, and the third wording needs no
  // paragraph of law to count.
  const hints = async (taxRate: number, footer = '') => {
    const { id } = await draft('invoice', { taxRate, paymentTerms: footer })
    return /0 % Umsatzsteuer/.test((await office.get(`/invoices/${id}/check`)).warnings.join())
  }
  const reasons = [
    'Umsatzsteuerfrei nach § 4 Nr. 14 UStG',
    'Gebrauchtgegenstände/Sonderregelung',
    'Durchlaufender Posten',
  ]
  const given = reasons.map((reason) => hints(0, reason))
  // Promise.all keeps the order of its list, so the first result is the case without a reason and
  // the second the one with normal tax.
  expect(await Promise.all([hints(0), hints(19), ...given])).toEqual([true, false, false, false, false])
})

// The text of the terms is compared with the fields that deadlines are made of. Dated 05.03.2026,
// "30 Tagen" means 04.04.2026, while 14 payment days end on 19.03., hence the hint. Where text and
// fields agree, null stands for no warning at all.
it.each<[string, EditorDocMeta, RegExp | null]>([
  ['2 % Skonto bei Zahlung in 10 Tagen', {}, /Skonto steht nur/],
  ['2 % Skonto bei Zahlung in 10 Tagen', { skonto: { percent: 2, days: 10 } }, null],
  ['Zahlbar in 30 Tagen', {}, /erst am 04\.04\.2026 .* „Fällig am“ ist früher/],
  ['Zahlbar in 30 Tagen', { paymentDays: 30 }, null],
  ['Zahlbar in 14 Tagen ohne Abzug', {}, null],
  ['', { billingType: 'schlussrechnung' }, /keine Abschlagsrechnung abgezogen/],
])(
  'hints at what the customer would be asked for too early or twice: „%s“ with %o',
  async (paymentTerms, options, hint) => {
    // The options come last so that a row can replace the 14 days.
    const meta = { date: '2026-03-05', paymentDays: 14, paymentTerms, ...options }
    const { warnings } = await office.get(`/invoices/${(await draft('invoice', meta)).id}/check`)
    expect(warnings).toEqual(hint ? [expect.stringMatching(hint)] : [])
  },
)

it('no longer reminds of an invoice from elsewhere once its cancellation is here', async () => {
  const head = 'Tischlerei Kessler\nUSt-IdNr. DE284716398\nPaul Maier\nRechnungsdatum: 01.10.2024'
  await office.upload(`${head}\nRechnung Nr. L-0815\nFällig am 15.10.2024\nGesamtbetrag 1.190,00 €`)
  // The amount goes into the number as well as the sum, which gives each cancellation a number of
  // its own.
  const cancel = (amount: string) =>
    office.upload(
      `${head}\nStornorechnung Nr. L-0${amount}\nzur Rechnung L-0815\nGesamtbetrag -${amount},00 €`,
    )
  // Names the right invoice but covers 190 of 1190, so it must not settle it; the full amount
  // stays open until the second one arrives.
  await cancel('190')
  expect(await items()).toMatchObject([{ invoiceNumber: 'L-0815', amount: 1190 }])
  await cancel('1190')
  expect(await items()).toEqual([])
})

/** Reads in a booking with the number of an invoice, and gives its match. */
async function findPayment(invoice: EditorDoc, euros: string, day = today): Promise<MatchSuggestion> {
  const table = `Tag;Text;Euro\n${day.split('-').reverse().join('.')};Rechnung ${invoice.meta.number};${euros}`
  const mapping = { Tag: 'bookingDate', Text: 'purpose', Euro: 'amount' }
  const contentBase64 = Buffer.from(table).toString('base64')
  await post('/bank/import', { fileName: 'a.csv', contentBase64, mapping })
  const { suggestions } = await office.get('/bank')
  return suggestions.find((one: MatchSuggestion) => one.invoiceNumber === invoice.meta.number)
}

/**
 * Confirms the match at once and accepts its warnings, so that a partial payment goes through too.
 */
async function receive(invoice: EditorDoc, euros: string, day = today) {
  const { id } = await findPayment(invoice, euros, day)
  return post('/bank/matches/confirm', { ids: [id], acceptWarnings: [id] })
}

it('reminds nobody again who has paid what the last reminder asks for, with interest and fee', async () => {
  await saveBaseRates()
  // 73 days are a fifth of a year. The tag for business customers raises the interest from 5 to 9
  // points above the base rate: 14 % of 1201.24 for that time is 33.63, where 10 % would give
  // 24.02.
  const invoice = await finalize(await draft('invoice', { dueDate: addDays(today, -73) }))
  const documentId = invoice.billing!.pdfDocumentId
  await post('/documents/tags', { documentIds: [documentId], add: ['Geschäftskunde'] })
  const path = `/invoices/dunning/${documentId}/draft`
  // The first reminder has to be 20 days old before the next level is allowed. Just Date is faked,
  // so the timers behind the HTTP calls keep running, and finally() restores the clock even if the
  // call fails; otherwise every later test would run in the past.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 20 * 24 * 3_600_000 })
  const former = await archiveOf(server, 'owner')
  await former.call('POST', path).finally(() => vi.useRealTimers())
  const { level, doc } = await post(path)
  expect([level, docPlainText(doc.content)]).toEqual(['1. Mahnung', expect.stringContaining('33,63')])

  // 1201.24 plus 33.63 interest plus a fee of 40.00 is 1274.87. Although it exceeds the invoice,
  // it has to count as a full payment.
  const { id, ...match } = await findPayment(invoice, '1274,87')
  expect(match).toMatchObject({ kind: 'full', bulk: true })
  // The match is not confirmed yet, but being found is enough to stop reminders. Rejecting it
  // brings the invoice back.
  expect(await items()).toEqual([])
  expect((await office.get(`/editor-docs/${doc.id}`)).outdated).toContain('Auf dem Kontoauszug stehen')
  await post(`/bank/matches/${id}/reject`)
  expect(await items()).toMatchObject([{ documentId }])
  await post(`/invoices/dunning/${documentId}/paid`)
})

it('reminds nobody who has paid two invoices with one transfer, as long as it covers both', async () => {
  const dueDate = addDays(today, -10)
  const both = [
    await finalize(await draft('invoice', { dueDate })),
    await finalize(await draft('invoice', { dueDate })),
  ]
  const { created } = await post('/invoices/dunning/run', { confirm: true })
  const whyOutdated = () =>
    Promise.all(
      created.map(async ({ doc }: DunningDraft) => (await office.get(`/editor-docs/${doc.id}`)).outdated),
    )
  const numbers = both.map(({ meta }) => meta.number).join(' und ')
  // Only the number is replaced, so that the text of the booking names both invoices. No single
  // suggestion has this joined number, so the result of findPayment is not used.
  const named = { ...both[0]!, meta: { number: numbers } }
  // Both invoices together come to 2402.48. One cent short covers neither for certain, so both
  // stay in the list and their reminders remain valid.
  await findPayment(named, '2402,47')
  expect([(await items()).length, await whyOutdated()]).toEqual([2, [null, null]])
  await findPayment(named, '2402,48')
  const why = expect.stringContaining('Auf dem Kontoauszug stehen 2.402,48')
  expect([await items(), await whyOutdated()]).toEqual([[], [why, why]])
  for (const { billing } of both) await post(`/invoices/dunning/${billing!.pdfDocumentId}/paid`)
})

it('lets the money for a cancelled invoice pay the one that was written instead', async () => {
  const [wrong, right] = [await finalize(await draft('invoice')), await finalize(await draft('invoice'))]
  // Looks for the exact amount among the unmatched bookings, as imports of other tests may still
  // be there.
  const bookings = async () =>
    (await office.get('/bank')).unmatched.filter(({ amount }: { amount: number }) => amount === 1201.24)
  expect(await receive(wrong, '1201,24')).toMatchObject({ paid: 1 })
  expect(await bookings()).toEqual([])

  await post(`/invoices/${wrong.id}/cancel`)
  // Cancelling the invoice sets the booking free. Its text names the cancelled number, so it is
  // not proposed for the new invoice and has to be assigned by hand.
  const [booking] = await bookings()
  const documentId = right.billing!.pdfDocumentId
  expect(await post(`/bank/transactions/${booking.id}/assign`, { documentId })).toMatchObject({ paid: 1 })
})

it('is paid by a customer who takes the discount, which is none of our own deadlines', async () => {
  const invoice = await finalize(await draft('invoice', { skonto: { percent: 2, days: 10 } }))
  const { deadlines } = await office.get(`/documents/${invoice.billing!.pdfDocumentId}`)
  // The discount is an offer to the customer; as a deadline it would remind the firm of something
  // it need not do.
  expect(deadlines.map(({ kind }: Deadline) => kind)).not.toContain('skonto')
  // 2 % off 1201.24 leaves 1177.22. It has to count as paid in full, not as a partial payment with
  // 24.02 still open.
  expect(await receive(invoice, '1177,22')).toMatchObject({ paid: 1, partial: 0 })
})
