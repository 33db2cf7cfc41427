/*
 * Checks how bank statements are read in, how their bookings are matched to bills, and what
 * happens to both when a mark, a number, a sum or a paper changes later. One server is started for
 * all tests and keeps its data, so bills and bookings of earlier tests are still there in later
 * ones. That is why tests mostly use senders and numbers of their own and look for their own
 * entries instead of comparing whole lists. Most follow the same path: upload a bill, send a small
 * CSV statement, confirm a suggestion or assign a booking by hand, then read the overview and the
 * document again.
 */
import { addDays, isPaid, todayIso } from '@vandrel/shared'
import type { BankImportBody, BankOverview, MatchSuggestion } from '@vandrel/shared/wire/bank'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { OPEN_INVOICES_CARD } from '../cards/customCards'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { sampleInvoice } from '../testing/sampleInvoice'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let owner: Archive
let admin: Archive
// The server comes first because both archives are opened on it. They belong to the same firm,
// which lets a test have a second person decide on the owner's bookings.
beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
  admin = await archiveOf(server, 'admin')
})
afterAll(() => server.stop())

/**
 * The default is evaluated on every call, so it finds the `owner` that beforeAll has set by then.
 */
const overview = (by = owner): Promise<BankOverview> => by.get('/bank')
/**
 * Gives back the body alone. A refusal does not throw here but shows as `error` in the body; where
 * the status matters, a test uses `call` itself.
 */
const post = async (path: string, body?: object, by = owner) =>
  (await by.call('POST', `/bank${path}`, body)).body
const send = (fileName: string, text: string, more: Partial<BankImportBody> = {}, by = owner) =>
  post('/import', { fileName, contentBase64: Buffer.from(text).toString('base64'), ...more }, by)
/**
 * Despite its type this gives undefined when no suggestion names the invoice, and several tests
 * expect just that.
 */
const matchOf = async (invoiceNumber: string, by = owner): Promise<MatchSuggestion> =>
  (await overview(by)).suggestions.find((one) => one.invoiceNumber === invoiceNumber)!
/**
 * Warnings are accepted by naming the id a second time in `acceptWarnings`; without that the list
 * stays empty.
 */
const confirm = (ids: string[], acceptWarnings: string[] = [], by = owner) =>
  post('/matches/confirm', { ids, acceptWarnings }, by)

/**
 * Turns the ISO day into the German form that the statements use, so 2027-03-05 becomes
 * 05.03.2027. The three parts are used again for a bank format further down.
 */
const [year, month, day] = todayIso().split('-')
const today = `${day}.${month}.${year}`
/**
 * Tells the import which column holds what. Tests with more columns spread this and add their own,
 * such as the IBAN or the currency.
 */
const MAPPING = { Tag: 'bookingDate', Wer: 'name', Text: 'purpose', Euro: 'amount' } as const
const table = (...rows: string[]) => ['Tag;Wer;Text;Euro', ...rows].join('\n')

it('marks what a safe match pays, settles its deadline, and opens it again when the mark is taken back', async () => {
  const { suggestions, openItems } = await overview()
  const safe = suggestions.filter(({ bulk }) => bulk)
  // Compares the whole list of bulk suggestions, so this test has to run before others add bills
  // and bookings. Sorting makes it independent of the order in the answer.
  expect(safe.map(({ invoiceNumber, kind }) => [invoiceNumber, kind]).sort()).toEqual([
    ['4410', 'skonto'],
    ['R-331', 'full'],
    ['ST-88120', 'full'],
  ])
  const { documentId } = openItems.find((item) => item.invoiceNumber === 'R-331')!
  const { id } = await matchOf('R-331')

  // The invoice gets its tag from confirming alone; nobody marks the document here.
  expect(await confirm([id])).toEqual({ paid: 1, partial: 0, skipped: [] })
  expect((await owner.get(`/documents/${documentId}`)).tags).toContain('bezahlt')
  expect((await confirm([id])).skipped).toHaveLength(1) // a second press pays nothing twice
  expect((await admin.call('POST', `/bank/matches/${id}/reject`)).status).toBe(409) // the owner was faster

  // Once the mark is gone the same suggestion returns under the same id, which is why `id` can be
  // confirmed again below.
  await owner.call('PATCH', `/documents/${documentId}/fields`, { paid: false })
  expect((await matchOf('R-331')).id).toBe(id)

  // Of an invoice that was filed twice, the paid copy goes: its money must be there for the other one.
  await confirm([id])
  await owner.call('POST', '/documents/trash-many', { ids: [documentId], confirm: true })
  // A suggestion's id begins with that of its booking, followed by "~". Cutting there gives the id
  // under which the booking is listed when no bill is suggested for it.
  expect((await overview()).unmatched.map((one) => one.id)).toContain(id.split('~')[0])
})

it('shows wages only to those who decide, also where a bill has the number of a month', async () => {
  await owner.upload(`Gerüstbau Weber GmbH\nRechnung Nr. 12\nDatum: ${today}\nBrutto 9.000,00`)
  // The wage names 12/2026 and the bill has the number 12. Were the month taken for the bill's
  // number, the wage would turn up as a suggestion instead of among the bookings that are hidden
  // from members.
  const [wage, refund] = [`${today};Emma Roth;Gehalt 12/2026;-2310,00`, `${today};Stadtwerke;Guthaben;41,17`]
  const part = `${today};Gerüstbau Weber;12;-4000,00`
  await send('wages.csv', table(wage, refund, part), { mapping: MAPPING })
  // The 4,000 come from the part payment and not from the wage of 2,310.
  expect((await matchOf('12')).paidAmount).toBe(4000)
  const seenBy = async (role: 'owner' | 'member') =>
    (await overview(await archiveOf(server, role))).unmatched
      .filter(({ purpose }) => /Gehalt|Guthaben/.test(purpose ?? ''))
      .map(({ amount }) => amount)
  // sort() without a function compares as text, and "-" comes before "4", hence this order.
  expect((await seenBy('owner')).sort()).toEqual([-2310, 41.17])
  expect(await seenBy('member')).toEqual([41.17])
})

// Equal rows are counted, not just recognised. The first file has two coffees and the second
// three, so two are duplicates and one is new.
it('takes a booking once however often its statement comes, and both of two equal ones', async () => {
  const coffee = `${today};Café;Kaffee;-3,20`
  const first = await send('a.csv', table(coffee, coffee), { mapping: MAPPING })
  expect(first).toEqual({ added: 2, duplicates: 0, suggestions: 0 })
  const later = await send('b.csv', table(coffee, coffee, coffee), { mapping: MAPPING })
  expect(later).toMatchObject({ added: 1, duplicates: 2 })
  const joined = coffee.replace('Kaffee', 'Kaf fee') // the same text, put together from its parts in another way
  // Two rows cannot be read, one for its day, 31.02., and one for its amount, "zwei". They are
  // counted as unread and do not keep the third row from being compared: without its blank "Kaf
  // fee" equals the coffee already there.
  const mixed = await send('c.csv', table(joined, '31.02.;Café;Tee;-2,00', `${today};Café;Tee;zwei`), {
    mapping: MAPPING,
  })
  expect(mixed).toEqual({ added: 0, duplicates: 1, suggestions: 0, unread: 2 })
})

it('knows a booking again from another format, and with another column taken for its IBAN', async () => {
  // The row has an IBAN in two columns. Whichever of them is mapped, it is the same booking, so
  // the second import adds nothing.
  const text = `Tag;Wer;Text;Euro;Von;An\n${today};Höfer;Miete;-50,00;DE02120300000000202051;DE89370400440532013000`
  const first = await send('a.csv', text, { mapping: { ...MAPPING, Von: 'iban' } })
  expect(first).toMatchObject({ added: 1 })
  expect(await send('a.csv', text, { mapping: { ...MAPPING, An: 'iban' } })).toMatchObject({ added: 0 })

  // The same booking in the MT940 format, with a two-digit year, D for a debit and the name in
  // capitals without its umlaut. It still has to count as the row from the table.
  const statementOf = (account: string) =>
    `:25:${account}\n:60F:C260227EUR1,00\n:61:${`${year}${month}${day}`.slice(2)}D50,00NTRF\n:86:177?20MIETE?32HOEFER`
  expect(await send('a.sta', statementOf('1'))).toMatchObject({ added: 0, duplicates: 1 })
  // Account 1 brings the known booking again, account 2 one that looks alike. An equal booking on
  // another account is a new one, so exactly one is added.
  expect(await send('b.sta', statementOf('1') + '\n' + statementOf('2'))).toMatchObject({ added: 1 })

  const xml = `<Document><BkToCstmrStmt><Stmt><Acct><Id><IBAN>DE02120300000000202051</IBAN></Id></Acct><Ntry>
    <Amt>7.00</Amt><CdtDbtInd>DBIT</CdtDbtInd><BookgDt><Dt>${todayIso()}</Dt></BookgDt>
    <AddtlNtryInf>Porto Mai</AddtlNtryInf></Ntry></Stmt></BkToCstmrStmt></Document>`
  expect(await send('c.xml', xml)).toMatchObject({ added: 1 })
  // Here the account is written as bank code and account number. Both are inside the IBAN of the
  // XML above: DE02, then 12030000, then 0000202051. The purpose also carries more parts around
  // "Porto Mai", and the booking must be recognised all the same.
  const coded = statementOf('12030000/202051')
    .replace('D50,00', 'D7,00')
    .replace('MIETE?32HOEFER', 'EREF+NOTPROVIDED?21SVWZ+Porto Mai?22ABWA+Post')
  expect(await send('c.sta', coded)).toMatchObject({ added: 0, duplicates: 1 })
})

// Follows invoice 77120 through a first payment of 300, a mark that is set and taken back, and the
// payment of the rest.
it('notes part payments until the invoice is paid, and asks for less in between', async () => {
  const openItem = async () =>
    (await overview()).openItems.find(({ invoiceNumber }) => invoiceNumber === '77120')
  const openAmount = async () => (await openItem())?.openAmount
  const whole = (await openAmount())!
  await send('c.csv', table(`${today};Lackwerk;Rechnung 77120;-300,00`), { mapping: MAPPING })
  const part = await matchOf('77120')
  // A part payment is not offered for bulk confirmation, as it leaves the invoice open.
  expect(part).toMatchObject({ kind: 'partial', bulk: false })
  expect(await confirm([part.id, part.id])).toMatchObject({ paid: 0, partial: 1 }) // named twice, paid once
  const { documentId } = (await openItem())!
  const markPaid = (paid: boolean) => owner.call('PATCH', `/documents/${documentId}/fields`, { paid })
  // A tag is added between the payment and the mark to show that changing tags does not lose the
  // 300 already noted.
  await owner.call('POST', '/documents/tags', { documentIds: [documentId], add: ['eilig'] })
  await markPaid(true)
  await markPaid(false)
  // Setting the mark by hand and taking it back leaves the earlier part payment in place: the open
  // amount is again the whole less 300, not the whole.
  expect(await openAmount()).toBeCloseTo(whole - 300)
  const { card } = (await owner.call('POST', '/cards/custom/run', { spec: OPEN_INVOICES_CARD })).body
  const row = card.data.openInvoices.rows.find(({ title }: { title: string }) => title.includes('77120'))
  // The card works out its rows from the same open items, so it has to show the reduced amount
  // too.
  expect(row.amount).toBeCloseTo(whole - 300)

  const inFrancs = `${today};Lackwerk;Rechnung 77120;-100,00;CHF`
  const withCurrency = ['Tag;Wer;Text;Euro;Geld', inFrancs].join('\n')
  const francs = await send('f.csv', withCurrency, { mapping: { ...MAPPING, Geld: 'currency' } })
  // The booking is stored but not suggested, although it names the invoice: 100 francs pay nothing
  // off a bill in euros.
  expect(francs).toEqual({ added: 1, duplicates: 0, suggestions: 0 })

  // Written with a decimal comma, as the statement has it; toFixed gives a point.
  const rest = (whole - 300).toFixed(2).replace('.', ',')
  await send('d.csv', table(`${today};Lackwerk;Rest zu 77120;-${rest}`), { mapping: MAPPING })
  expect(await confirm([(await matchOf('77120')).id])).toMatchObject({ paid: 1 })
  expect(await openAmount()).toBeUndefined()
  await markPaid(false)
  expect(await openAmount()).toBeCloseTo(whole - 300) // only the booking that settled it is free again
})

it('frees a part payment that was given to the wrong bill when its mark is set and taken back', async () => {
  // Both bills have the same sum, so the amounts below show by themselves which of them the money
  // went to.
  const bill = async (sender: string, number: string) =>
    (await owner.upload(`${sender}\nRechnung Nr. ${number}\nBrutto 952,00\nZahlbar bis 11.01.2027`)).id
  const [right, wrong] = [await bill('Stahl Aydin GmbH', 'SA-4'), await bill('Holz Klein GmbH', 'HK-5')]
  await send('part.csv', table(`${today};Stahl Aydin;Anzahlung Geländer;-400,00`), { mapping: MAPPING })
  const free = async () =>
    (await overview()).unmatched.find(({ purpose }) => purpose === 'Anzahlung Geländer')
  const { id } = (await free())!
  // Gives the open amounts in the order right, wrong. A bill that is no longer open shows as
  // undefined.
  const openAmounts = async () => {
    const { openItems } = await overview()
    return [right, wrong].map((one) => openItems.find(({ documentId }) => documentId === one)?.openAmount)
  }
  const markWrong = (paid: boolean) => owner.call('PATCH', `/documents/${wrong}/fields`, { paid })

  await post(`/transactions/${id}/assign`, { documentId: wrong })
  // 952 less the 400 that were assigned leaves 552 on the wrong bill.
  expect(await openAmounts()).toEqual([952, 552])
  await markWrong(true)
  await markWrong(false)
  // The booking names another sender than this bill, and the mark taken back releases it. Invoice
  // 77120 above, which its booking names, keeps its part payment through the same two calls.
  expect(await openAmounts()).toEqual([952, 952])
  expect((await owner.get('/notifications')).items[0].title).toBe('Eine Teilzahlung ist wieder frei')
  const { history, deadlines } = await owner.get(`/documents/${wrong}`)
  // The \s also matches a non-breaking space, which number formatting may put before the euro
  // sign.
  expect(JSON.stringify(history)).toMatch(/Teilzahlung von 400,00\s€ zurückgenommen/)
  expect(deadlines).toMatchObject([{ status: 'open', amount: 952 }])

  await markWrong(true) // in cash: the other one's money stays free
  expect(await free()).toMatchObject({ id })
  await post(`/transactions/${id}/assign`, { documentId: right })
  // The wrong bill stays paid and so has no open amount, while the right one now owes 952 - 400 =
  // 552.
  expect(await openAmounts()).toEqual([552, undefined])
})

// 238.01 is asked for and 238.00 comes. The cent that is missing must not turn this into a part
// payment, and the deadline has to be done as well.
it('takes a bill for paid when a cent of it is missing', async () => {
  const text =
    'Glas Mayr GmbH\nRechnung Nr. GM-4711\nDatum: 01.12.2026\nBrutto 238,01\nZahlbar bis 11.01.2027'
  const { id } = await owner.upload(text)
  await send('gm.csv', table(`${today};Glas Mayr;GM-4711;-238,00`), { mapping: MAPPING })
  expect(await confirm([(await matchOf('GM-4711')).id])).toMatchObject({ paid: 1, partial: 0 })
  expect((await owner.get(`/documents/${id}`)).deadlines).toMatchObject([{ status: 'done' }])
})

it('takes a bill for paid only as long as its corrected sum is no more than what was paid in part', async () => {
  const { id, facts } = await owner.upload(
    'Elektro Volk e. K.\nRechnung Nr. EV-31\nDatum: 01.12.2026\nGesamtbetrag 714,00\nZahlbar bis 11.01.2027',
  )
  await send('ev.csv', table(`${today};Elektro Volk;EV-31;-300,00`), { mapping: MAPPING })
  await confirm([(await matchOf('EV-31')).id])
  const total = facts.find(({ key }) => key === 'total_gross')!
  // Corrects the sum as a person would and reads the document again, because the mark and the
  // deadline follow from the correction.
  const stateWith = async (valueText: string) => {
    await owner.call('PATCH', `/facts/${total.id}`, { valueText })
    const { tags, deadlines } = await owner.get(`/documents/${id}`)
    return [tags, deadlines[0].status]
  }
  // 300 has been paid. Against 71.40 that is enough, against 714.00 it is not, and against exactly
  // 300.00 it is again, so the limit itself counts as paid.
  expect(await stateWith('71,40')).toEqual([['bezahlt'], 'done'])
  expect(await stateWith('714,00')).toEqual([[], 'open']) // the former was a slip
  expect(await stateWith('300,00')).toEqual([['bezahlt'], 'done'])
})

it('asks for the rest of a bill whose misread sum the bank has paid, but not of one that was marked by hand', async () => {
  const bill = (number: string) =>
    owner.upload(
      `Elektro Volk e. K.\nRechnung Nr. ${number}\nDatum: 01.12.2026\nBrutto 471,00\nZahlbar bis 11.01.2027`,
    )
  // Two bills of the same sum, one paid by a booking and one marked by hand. The difference shows
  // after both are corrected from 471 to 741.
  const [booked, marked] = [await bill('EV-71'), await bill('EV-72')]
  await send('ev.csv', table(`${today};Elektro Volk;EV-71;-471,00`), { mapping: MAPPING })
  await confirm([(await matchOf('EV-71')).id])
  await owner.call('PATCH', `/documents/${marked.id}/fields`, { paid: true })
  const owedOnceCorrected = async ({ id, facts }: typeof booked) => {
    const total = facts.find(({ key }) => key === 'total_gross')!
    await owner.call('PATCH', `/facts/${total.id}`, { valueText: '741,00' })
    const { deadlines } = await owner.get(`/documents/${id}`)
    const item = (await overview()).openItems.find(({ documentId }) => documentId === id)
    return [deadlines[0].status, item?.openAmount]
  }
  // The bank has paid 471 of 741, which leaves 270. For the bill marked by hand no booking tells
  // how much was paid, so the mark holds whatever the new sum is.
  expect(await owedOnceCorrected(booked)).toEqual(['open', 270])
  expect(await owedOnceCorrected(marked)).toEqual(['done', undefined])
})

it('still asks for a discount that was taken too late when its booking is assigned by hand', async () => {
  // 3 % of 119.00 is 3.57, so 115.43 is what a payment in time would have been. The booking is of
  // today and the discount ended on 08.03.2026, which gives the warning.
  const { id: documentId } = await owner.upload(
    'Elektro Volk e. K.\nRechnung Nr. EV-32\nDatum: 01.03.2026\nGesamtbetrag 119,00\n3 % Skonto bis 08.03.2026',
  )
  await send('late.csv', table(`${today};Elektro Volk;EV-32;-115,43`), { mapping: MAPPING })
  const { id, warnings } = await matchOf('EV-32')
  expect(warnings).toEqual(['Skonto galt nur bis 08.03.2026.'])
  // The suggestion is rejected first so that the booking is free to be assigned by hand. Choosing
  // the bill oneself does not grant the discount: it counts as a part payment and 3.57 stay open.
  await post(`/matches/${id}/reject`)
  const [booking] = id.split('~')
  expect(await post(`/transactions/${booking}/assign`, { documentId })).toMatchObject({ partial: 1 })
  const item = (await overview()).openItems.find((one) => one.documentId === documentId)
  expect(item?.openAmount).toBeCloseTo(3.57)
})

it('pays two invoices with one transfer that is short of the discount on the first', async () => {
  const xml = sampleInvoice.replace('R-17', 'SK-71')
  const { id: documentId } = await owner.upload(new File([xml], 'sk.xml', { type: 'application/xml' }))
  const first = (await overview()).openItems.find(({ invoiceNumber }) => invoiceNumber === '4410')!
  // The transfer holds the first invoice less 2 %, plus the 99 that the sample invoice leaves to
  // pay. It fits neither of the two alone.
  const sum = (first.openAmount * 0.98 + 99).toFixed(2).replace('.', ',')
  await send('sk.csv', table(`${today};Sammler;4410 und SK-71;-${sum}`), { mapping: MAPPING })
  const { id } = (await overview()).unmatched.find(({ purpose }) => purpose === '4410 und SK-71')!
  // The order matters: once the first invoice has taken its discounted share, what is left is
  // exactly the sum of the second and is suggested for it as a full payment.
  await post(`/transactions/${id}/assign`, { documentId: first.documentId })
  expect(await matchOf('SK-71')).toMatchObject({ kind: 'full', warnings: [] })
  expect(await post(`/transactions/${id}/assign`, { documentId })).toMatchObject({ paid: 1 })
})

it('asks once for what a reminder asks for again, and for its fee while only that is left', async () => {
  const payments = async () =>
    (await owner.get('/deadlines?status=all')).filter(
      ({ title }: Deadline) => title.startsWith('Bezahlen') && title.includes('Sägen-Lang'),
    ) as Deadline[]
  // Sorting by amount tells the two apart: the invoice asks for 148.75 and the reminder for
  // 153.75, which is the same money and a fee of 5.
  const [invoice, reminder] = (await payments()).sort((a, b) => a.amount! - b.amount!) as [Deadline, Deadline]
  // Counts a deadline that is no longer open as 0, so the expected pairs read as what is still
  // owed on the invoice and on the reminder.
  const owed = async () => {
    const now = await payments()
    return [invoice, reminder].map(({ id }) => {
      const { status, amount } = now.find((one) => one.id === id)!
      return status === 'open' ? amount : 0
    })
  }
  const mark = ({ document }: Deadline, paid: boolean) =>
    owner.call('PATCH', `/documents/${document!.id}/fields`, { paid })
  const tick = ({ id }: Deadline, done: boolean) =>
    owner.call('PATCH', `/deadlines/${id}`, { status: done ? 'done' : 'open' })

  const isMarked = async ({ document }: Deadline) => isPaid(await owner.get(`/documents/${document!.id}`))
  const isBillPaid = () => isMarked(invoice)

  // Tries both ways of settling, the mark on the document and the tick on the deadline, with each
  // of the two papers. Each round takes its change back, so the next one starts from the same
  // amounts.
  for (const settle of [mark, tick])
    for (const [paper, left] of [
      [invoice, [0, 5]],
      [reminder, [0, 0]],
    ] as const) {
      await settle(paper, true)
      // Paying the invoice leaves the fee of 5 on the reminder; paying the reminder settles both,
      // as its sum contains the invoice.
      expect(await owed()).toEqual(left)
      if (settle === mark) expect(await isBillPaid()).toBe(true)
      await settle(paper, false)
      expect(await owed()).toEqual([148.75, 153.75])
      expect(await isBillPaid()).toBe(false)
    }

  for (const [paper, paid] of [
    [invoice, true],
    [reminder, true],
    [reminder, false],
  ] as const)
    await mark(paper, paid)
  // The invoice had a mark of its own before the reminder was marked. Taking back the reminder's
  // mark must not take that one along.
  expect(await isBillPaid()).toBe(true) // it was before the reminder
  await mark(invoice, false)

  await send('sl.csv', table(`${today};Lang;Rechnung 2093 laut Mahnung;-153,75`), { mapping: MAPPING })
  const { id, ...match } = await matchOf('2093')
  expect(match).toMatchObject({ kind: 'full', paidAmount: 153.75 })
  // 153.75 is assigned to the invoice of 148.75, and the other 5 cover the fee, so the reminder is
  // settled with it.
  await post(`/transactions/${id.split('~')[0]}/assign`, { documentId: invoice.document!.id })
  expect(await owed()).toEqual([0, 0])
  expect(await isMarked(reminder)).toBe(true)
  await mark(invoice, false)
  // The invoice is owed again, but not the fee: the reminder now asks for 153.75 - 5 = 148.75.
  expect(await owed()).toEqual([148.75, 148.75]) // the fee stays paid
  expect(await isMarked(reminder)).toBe(false)

  // With the invoice paid again, a further reminder for it that comes in later starts with its
  // deadline already done.
  await mark(invoice, true)
  const again = 'Sägen-Lang e. K.\nMahnung\nunsere Rechnung Nr. 2093 ist noch offen.\nZahlbar bis 08.01.2027'
  const { id: againId } = await owner.upload(again)
  expect((await owner.get(`/documents/${againId}`)).deadlines).toMatchObject([{ status: 'done' }])
})

it('asks for no bill that comes after its reminder was paid, and gives it the booking', async () => {
  const head = 'Schrauben-Ebert e. K.'
  const reminder = await owner.upload(
    `${head}\nMahnung\nzu unserer Rechnung Nr. R-26-7719\nOffener Betrag 186,35 €\nZahlbar bis 28.12.2026`,
  )
  await send('eb.csv', table(`${today};Ebert;R-26-7719;-186,35`), { mapping: MAPPING })
  // The reminder is marked while its invoice is not there yet. The booking stays in the list,
  // where it waits for that invoice.
  await owner.call('PATCH', `/documents/${reminder.id}/fields`, { paid: true })
  const isFree = async () => (await overview()).unmatched.some(({ purpose }) => purpose === 'R-26-7719')
  expect(await isFree()).toBe(true)

  const billOf = (day: string) =>
    owner.upload(
      `${head}\nRechnung Nr. R-26-7719\nDatum: ${day}\nRechnungsbetrag 186,35 €\nZahlbar bis ${day}`,
    )
  const { id: nextYears } = await billOf('12.11.2027') // with the same number
  // Comes last on purpose: the bill of 2027 with the same number was uploaded before it and could
  // have taken the mark and the booking, yet only the one of 2026 gets them.
  const bill = await billOf('12.11.2026')
  expect([isPaid(bill), isPaid(await owner.get(`/documents/${nextYears}`))]).toEqual([true, false])
  expect(bill.deadlines).toMatchObject([{ status: 'done' }])
  expect(await isFree()).toBe(false)
})

it('waits for the amount that somebody corrected, also where the paper named it as the one to pay', async () => {
  const text = 'Glas Mayr GmbH\nRechnung\nRechnungsnummer ZZ-71\nZu zahlen 119,00 €\nZahlbar bis 15.12.2026'
  const { id, facts } = await owner.upload(text)
  const total = facts.find(({ key }) => key === 'total_gross')!
  // The paper itself says that 119.00 is to be paid. After the correction to 179.00 the deadline
  // and the open item both have to follow the person, not the paper.
  await owner.call('PATCH', `/facts/${total.id}`, { valueText: '179,00' })
  expect((await owner.get(`/documents/${id}`)).deadlines).toMatchObject([{ kind: 'payment', amount: 179 }])
  expect((await overview()).openItems.find(({ documentId }) => documentId === id)?.openAmount).toBe(179)
})

it('lets nobody confirm a large amount of a statement they read in themselves', async () => {
  // Nothing here sets this limit back, so it also holds for the tests below; a booking of more
  // than 1,000 that the owner reads in there would need the admin as well.
  await owner.call('PUT', '/bank/settings', { fourEyesAbove: 1000, datevAccount: null })
  await send('e.csv', table(`${today};Brandner;40-1187;-1.615,19`), { mapping: MAPPING })
  const { id, needsSecondPerson } = await matchOf('40-1187')
  expect(needsSecondPerson).toBe(true)
  // The id is also passed as an accepted warning, to show that this does not replace the second
  // person.
  expect((await confirm([id], [id])).skipped).toHaveLength(1)
  const { unmatched, openItems } = await overview()
  // The refused booking is still a suggestion and has not dropped into the list of those without a
  // bill.
  expect(unmatched.some(({ amount }) => amount === -1615.19)).toBe(false)
  const { documentId } = openItems.find((item) => item.invoiceNumber === '40-1187')!
  // Assigning by hand would be a way round the second person, so it is held back in the same
  // manner.
  const assigned = await post(`/transactions/${id.split('~')[0]}/assign`, { documentId })
  expect(assigned.skipped).toHaveLength(1)
  // The admin did not read in this statement and may therefore confirm it, without accepting any
  // warning.
  expect(await confirm([id], [], admin)).toMatchObject({ paid: 1 })
})

it('offers the columns of a table first, and refuses what is no statement', async () => {
  const preview = await send('x.csv', table(`${today};Café;Kaffee;-3,20`), { previewOnly: true })
  expect(preview.csv.columns).toEqual(['Tag', 'Wer', 'Text', 'Euro'])
  expect((await send('x.xml', '<html></html>')).error.code).toBe('validation_error')
  // The columns are mapped correctly here, but the one row has neither a day nor an amount. A file
  // without a single booking is refused instead of being taken as empty.
  expect((await send('x.csv', table('offen;Café;Kaffee;'), { mapping: MAPPING })).error.message).toContain(
    'keine Buchungen',
  )
})

it('pays one invoice with one booking, also when the one that it paid first comes back from the trash', async () => {
  const isOpen = async (documentId: string) =>
    (await overview()).openItems.some((one) => one.documentId === documentId)
  const bill = async (number: string) => {
    const xml = sampleInvoice.replace('R-17', number)
    return (await owner.upload(new File([xml], `${number}.xml`, { type: 'application/xml' }))).id
  }
  const [first, second] = [await bill('GW-71'), await bill('GW-72')]
  await send('gw.csv', table(`${today};Glas Mayr;Zwei Scheiben;-119,00`), { mapping: MAPPING })
  const { suggestions, unmatched } = await overview()
  // Open bills of other tests can fit the amount, so the booking may be listed either without a
  // bill or as a suggestion. Both places are searched for its id.
  const bookingId =
    unmatched.find(({ purpose }) => purpose === 'Zwei Scheiben')?.id ??
    suggestions.find(({ booking }) => booking.purpose === 'Zwei Scheiben')!.id.split('~')[0]
  const assign = (documentId: string) => post(`/transactions/${bookingId}/assign`, { documentId })

  expect(await assign(first)).toMatchObject({ paid: 1 })
  // The trash releases the booking, which the second bill then takes. When the first one returns,
  // its money is gone and it has to be open again, or one transfer would have paid two bills.
  await owner.call('POST', `/documents/${first}/trash`, {})
  expect(await assign(second)).toMatchObject({ paid: 1 })
  await owner.call('POST', `/documents/${first}/restore`, {})
  expect([await isOpen(first), await isOpen(second)]).toEqual([true, false])
})

it('pays two invoices with one transfer, and frees for each what it had paid', async () => {
  const bill = async (number: string) => {
    const xml = sampleInvoice.replace('R-17', number)
    return (await owner.upload(new File([xml], `${number}.xml`, { type: 'application/xml' }))).id
  }
  const [first, second] = [await bill('DS-71'), await bill('DS-72')]
  await send('ds.csv', table(`${today};Sammler;Zwei auf einmal;-200,00`), { mapping: MAPPING })
  // Searched by its ending, because a booking that is partly used gets a text about the rest in
  // front of its purpose.
  const left = async () =>
    (await overview()).unmatched.find(({ purpose }) => purpose?.endsWith('Zwei auf einmal'))
  const { id } = (await left())!
  const assign = (documentId: string) => post(`/transactions/${id}/assign`, { documentId })

  expect(await assign(first)).toMatchObject({ paid: 1 })
  expect(await assign(second)).toMatchObject({ paid: 1 })
  // 200 less twice the 99 of the sample invoice leaves 2.
  expect(await left()).toMatchObject({ amount: -2, purpose: expect.stringContaining('Rest von 200,00') })
  // In contrast to the test before, no other bill takes the money while this one is in the trash,
  // so it is paid again once it is restored.
  await owner.call('POST', `/documents/${first}/trash`, {})
  await owner.call('POST', `/documents/${first}/restore`, {})
  const { openItems } = await overview()
  expect(openItems.filter(({ documentId }) => [first, second].includes(documentId))).toEqual([])

  await post(`/transactions/${id}/ignore`)
  expect(await left()).toBeUndefined()
  await owner.call('PATCH', `/documents/${first}/fields`, { paid: false })
  // The 2 had been taken off the list. With the 99 that come free the rest is 101, and the booking
  // has to be listed again.
  expect(await left()).toMatchObject({ amount: -101 })
})

it('finds the bill of a booking that was taken off the list because it was missing', async () => {
  await send('early.csv', table(`${today};Mobilnetz Süd GmbH;Rechnung MS-4471;-59,50`), { mapping: MAPPING })
  const { id } = (await overview()).unmatched.find(({ purpose }) => purpose?.includes('MS-4471'))!
  // Ignoring takes the booking off the list but does not end the search: a bill that is uploaded
  // later still gets it as a suggestion.
  await post(`/transactions/${id}/ignore`)
  expect((await overview()).unmatched.map((one) => one.id)).not.toContain(id)

  await owner.upload('Mobilnetz Süd GmbH\nRechnung Nr. MS-4471\nBrutto 59,50\nZahlbar bis 11.01.2027')
  expect(await matchOf('MS-4471')).toMatchObject({ kind: 'full' })
})

it('takes no booking for the next bill of a sender when it names the one before, which was ticked by hand', async () => {
  const bill = async (number: string) => {
    const text = `Glanz Gebäudereinigung GmbH\nRechnung Nr. ${number}\nDatum: ${today}\nBrutto 238,00`
    return (await owner.upload(text)).id
  }
  const pay = (purpose: string) =>
    send('gr.csv', table(`${today};Glanz Gebäudereinigung;${purpose};-238,00`), { mapping: MAPPING })
  // Both are ticked without any booking. All three bills have the same sender and the same sum, so
  // only the number in the purpose can tell which one is meant.
  for (const number of ['GR-1111', '17'])
    await owner.call('PATCH', `/documents/${await bill(number)}/fields`, { paid: true })
  await bill('GR-1212')

  // Each of these two names a bill that is already paid. Sender and sum would fit GR-1212 too, but
  // must not be enough for a suggestion.
  await pay('Rechnung 17')
  await pay('Rechnung GR-1111')
  expect(await matchOf('GR-1212')).toBeUndefined()
  // GR-11112 is not GR-1111, although it begins like it, and the 17 is part of a time. The booking
  // may therefore be offered, with a warning about the 17.
  await pay('Kunde GR-11112, 9.17 Uhr')
  expect((await matchOf('GR-1212')).warnings).toEqual(['„17“ im Zweck kann eine andere Rechnung sein.'])
  // This one names the open bill itself, so it is preferred to the booking before it and carries
  // no warning.
  await pay('GR-1111 und GR-1212')
  expect(await matchOf('GR-1212')).toMatchObject({
    booking: { purpose: 'GR-1111 und GR-1212' },
    warnings: [],
  })
})

it('gives the booking to the bill that was ticked by hand, before or after, and not to the next one', async () => {
  const bill = async (number: string, date: string) => {
    const text = `Wartung Nord GmbH\nRechnung Nr. ${number}\nDatum: ${date}\nBrutto 119,00\nZahlbar bis 15.03.2027`
    return (await owner.upload(text)).id
  }
  const tick = (id: string, paid = true) => owner.call('PATCH', `/documents/${id}/fields`, { paid })
  // Counts the bookings still without a bill. One that was given to a ticked bill is no longer
  // among them.
  const left = async () =>
    (await overview()).unmatched.filter(({ purpose }) => purpose?.startsWith('Wartung Absaug')).length
  const read = (day: string) =>
    send('wn.csv', table(`${day};Wartung Nord GmbH;Wartung Absauganlage;-119,00`), { mapping: MAPPING })

  const first = await bill('W-8841', '01.02.2027')
  await tick(first)
  // The bill is ticked first and the booking comes later: it belongs to that bill and is not kept
  // for W-8990.
  await read('16.02.2027')
  expect(await left()).toBe(0)
  const second = await bill('W-8990', '15.02.2027')
  expect(await matchOf('W-8990')).toBeUndefined()

  // Now the other way round: the booking is there first as a suggestion, and ticking the bill by
  // hand takes it along.
  await read('20.02.2027')
  expect(await matchOf('W-8990')).toMatchObject({ booking: { date: '2027-02-20' } })
  await tick(second)
  expect(await left()).toBe(0)

  // Both bills have their booking by now, so this third one of the same sum is left without a
  // bill.
  await read('30.06.2027') // much later, it is for a bill that is still missing
  expect(await left()).toBe(1)
})

it('gives the rest of a bill that was ticked by hand after a part payment its booking', async () => {
  const text = `Holz Adler GmbH\nRechnung Nr. HA-6611\nDatum: ${today}\nBrutto 1.000,00`
  const { id } = await owner.upload(text)
  const read = (purpose: string, sum: string) =>
    send('ha.csv', table(`${today};Holz Adler;${purpose};-${sum}`), { mapping: MAPPING })
  await read('HA-6611', '400,00')
  await confirm([(await matchOf('HA-6611')).id])
  // 400 of 1,000 came by bank and the tick covers the other 600, for which no booking is known
  // yet.
  await owner.call('PATCH', `/documents/${id}/fields`, { paid: true })
  // A second bill of exactly 600, the same as the rest of the first, so that the sum alone would
  // lead to the wrong one.
  await owner.upload(text.replace('6611', '6612').replace('1.000', '600'))

  await read('HA-6611 Rest', '600,00')
  const { unmatched, suggestions } = await overview()
  // Neither left over nor offered for HA-6612: the booking that names HA-6611 has gone to the
  // ticked bill.
  expect(unmatched.filter(({ purpose }) => purpose?.includes('HA-6611'))).toEqual([])
  expect(suggestions.filter(({ invoiceNumber }) => invoiceNumber === 'HA-6612')).toEqual([])
})

it('leaves a debit to the open bill where those before may have been paid in cash', async () => {
  const bill = async (number: string, date: string) =>
    (await owner.upload(`Leasing Ost GmbH\nRechnung Nr. ${number}\nDatum: ${date}\nBrutto 238,00`)).id
  for (const [number, date] of [
    ['LO-2001', '15.02.2027'],
    ['LO-2002', '22.02.2027'],
  ] as const)
    await owner.call('PATCH', `/documents/${await bill(number, date)}/fields`, { paid: true })
  await bill('LO-2003', '01.03.2027')
  await send('lo.csv', table('03.03.2027;Leasing Ost GmbH;Rate;-238,00'), { mapping: MAPPING })
  // Sender and sum fit all three bills. The open one gets the suggestion, but with a warning,
  // since the debit may as well be for a bill that was only ticked.
  expect((await matchOf('LO-2003')).warnings).toEqual(['Passt genauso gut zu LO-2001.'])
})

it('asks once for an invoice that came for machines and as a PDF, and for the copy when the first one goes', async () => {
  // Makes the sample into the same invoice as the text below: same sender, number, day and sum.
  // Without all of these replaced, the two would not be two papers of one bill.
  const xml = sampleInvoice
    .replace('R-17', 'T-5501')
    .replace('2026-03-05', todayIso())
    .replace('Glas Mayr', 'Glas Thoma GmbH')
  const first = await owner.upload(new File([xml], 'T-5501.xml', { type: 'application/xml' }))
  const bill = `Glas Thoma GmbH\nRechnung Nr. T-5501\nDatum: ${today}\nBrutto 119,00\nZahlbar bis 15.03.2027`
  const second = await owner.upload(bill)
  // Tells two things about a paper: whether it is among the open items, and whether its first
  // deadline is an open payment. Both have to agree, or the bill would be asked for in one place
  // and not in the other.
  const asks = async ({ id }: { id: string }) => {
    const { openItems } = await overview()
    const { status, kind } = (await owner.get(`/documents/${id}`)).deadlines[0] ?? {}
    return [openItems.some(({ documentId }) => documentId === id), kind === 'payment' && status === 'open']
  }
  const mark = (paid: boolean) => owner.call('PATCH', `/documents/${second.id}/fields`, { paid })
  // While both papers are there the first one asks and the copy is silent.
  expect([(await asks(first))[0], await asks(second)]).toEqual([true, [false, false]])
  await mark(true)
  // The mark is set on the copy, yet the first paper must stop asking, since it is the same bill.
  expect((await asks(first))[0]).toBe(false)
  await mark(false)
  await owner.call('POST', `/documents/${first.id}/trash`, {})
  // With the first paper in the trash nobody would ask for the bill, so the copy takes over until
  // the first one is back.
  expect(await asks(second)).toEqual([true, true])
  await owner.call('POST', `/documents/${first.id}/restore`, {})
  expect(await asks(second)).toEqual([false, false])

  // A first paper that is no invoice any more has the same effect as one in the trash.
  const isA = (docType: string) => owner.call('PATCH', `/documents/${first.id}`, { docType })
  await isA('lieferschein')
  expect(await asks(second)).toEqual([true, true])
  await isA('rechnung')
  expect(await asks(second)).toEqual([false, false])

  // Wherever the office sees both: one that only some people see leaves the other one to ask.
  await owner.move([second.id], 'Bank & Belege')
  expect(await asks(second)).toEqual([false, false])
  const { id: folderId } = await owner.folder('Rechnungen')
  const { id: privateId } = (await owner.call('POST', '/folders', { name: 'Nur ich' })).body
  await owner.call('POST', `/folders/${privateId}/documents`, { documentIds: [first.id] })
  const setRights = (mode: string, people?: string[]) =>
    owner.call('PUT', `/folders/${privateId}/rights`, { mode, people })
  await setRights('private')
  // The first paper is now in a private folder, so it cannot ask on behalf of a copy that others
  // see.
  expect(await asks(second)).toEqual([true, true])
  await owner.move([second.id], 'Lieferscheine') // for all
  // Shared with the admin alone, the first paper is still not seen by everybody who sees the
  // second, so the second one goes on asking.
  await setRights('people', [(await admin.get('/auth/me')).user.id])
  expect([await asks(first), await asks(second)]).toEqual([
    [false, false],
    [true, true],
  ])
  await setRights('company')
  expect(await asks(second)).toEqual([false, false])
  await owner.call('POST', `/folders/${folderId}/documents`, { documentIds: [first.id] })

  await mark(true)
  // A third paper of a bill that is already paid counts as paid from its upload on and opens no
  // new demand.
  const third = await owner.upload(`${bill}\nZweitschrift`)
  expect(isPaid(third)).toBe(true)

  const { id: caseId } = (await owner.call('POST', '/cases', { name: 'Glasdach', kind: 'project' })).body
  const costsWith = async (paper: { id: string }) => {
    await owner.call('PATCH', `/documents/${paper.id}/fields`, { project: 'Glasdach' })
    return (await owner.get(`/cases/${caseId}`)).totals.invoicedGross
  }
  // Adding the second paper to the project and then the first gives 119 both times: the costs of
  // one bill are counted once, however many papers it has.
  expect([await costsWith(second), await costsWith(first)]).toEqual([119, 119])
})

it('asks no more for a paid bill when its other paper comes out of the trash, or gets its right number', async () => {
  const upload = async (number: string, way: string) =>
    owner.upload(`Dach Ritter GmbH\nRechnung Nr. ${number}\nDatum: ${today}\nBrutto 451,00\n${way}`)
  const read = (text: string, amount: string) =>
    send('dr.csv', table(`${today};Dach Ritter GmbH;${text};${amount}`), { mapping: MAPPING })
  const first = await upload('DR-5100', 'Per Post')
  const misread = await upload('DR-5108', 'Foto')
  const second = await upload('DR-5100', 'Per Mail')
  const papers = [first, misread, second]
  const arePaid = () => Promise.all(papers.map(async ({ id }) => isPaid(await owner.get(`/documents/${id}`))))
  // Does the work while the paper is in the trash and then brings it back, so that the checks see
  // what its return does to the others.
  const inTrash = async ({ id }: { id: string }, work: () => Promise<unknown>) => {
    await owner.call('POST', `/documents/${id}/trash`, {})
    await work()
    await owner.call('POST', `/documents/${id}/restore`, {})
  }

  await inTrash(first, async () => {
    await read('DR-5100', '-451,00')
    await confirm([(await matchOf('DR-5100')).id])
  })
  // The booking was confirmed for the other paper while the first was away. The first shares the
  // payment on its return; the misread one, with another number, is still a bill of its own.
  expect(await arePaid()).toEqual([true, false, true])
  const number = misread.facts.find(({ key }) => key === 'invoice_number')!
  await owner.call('PATCH', `/facts/${number.id}`, { valueText: 'DR-5100' })
  // With its number corrected the third paper belongs to the same bill, and is paid without a
  // booking of its own.
  expect(await arePaid()).toEqual([true, true, true])

  await inTrash(second, () => read('Gebühr', '-1,00')) // now another paper has the booking
  expect(await arePaid()).toEqual([true, true, true])
})

it('asks for a bill again that was taken for the copy of a paid one, until its number was put right', async () => {
  const upload = async (car: string) =>
    owner.upload(`Leasing Rhein GmbH\nRechnung Nr. LR-770\nDatum: ${today}\nBrutto 333,00\n${car}`)
  // The first paper also has LR-772 in its text, as the name of a car. This matters below, when
  // the second gets that number.
  const [first, second] = [await upload('Transporter LR-772'), await upload('Pritsche')]
  const arePaid = () =>
    Promise.all([first, second].map(async ({ id }) => isPaid(await owner.get(`/documents/${id}`))))
  await owner.call('PATCH', `/documents/${first.id}/fields`, { paid: true })
  // Same sender, number, day and sum: the second passes for a copy and is paid along with the
  // first.
  expect(await arePaid()).toEqual([true, true])
  const number = second.facts.find(({ key }) => key === 'invoice_number')!
  const putRight = (valueText: string) => owner.call('PATCH', `/facts/${number.id}`, { valueText })
  await putRight('LR-772') // both were misread: it is the same bill
  expect(await arePaid()).toEqual([true, true])
  await putRight('LR-770')
  // LR-771 stands nowhere on the first paper, unlike LR-772, so the second is a bill of its own
  // after all and its payment is asked for again.
  await putRight('LR-771')
  expect(await arePaid()).toEqual([true, false])
})

it('gives a bill back the booking that somebody chose for it when its mark returns', async () => {
  const { id: documentId } = await owner.upload(
    `Holz Behrens\nRechnung Nr. HB-61\nDatum: ${today}\nBrutto 301,00`,
  )
  await send('hb.csv', table(`${today};Sammelkonto;Unklar;-400,00`), { mapping: MAPPING })
  // Searched by its ending, since the rest of a partly used booking has a text in front of the
  // purpose.
  const unclear = async () => (await overview()).unmatched.find(({ purpose }) => purpose?.endsWith('Unklar'))!
  await post(`/transactions/${(await unclear()).id}/assign`, { documentId })
  // Taking the mark back releases all 400. Setting it again takes 301 from the same booking,
  // although neither its name nor its text points to this bill, and leaves 99.
  for (const [paid, amount] of [
    [false, -400],
    [true, -99],
  ] as const) {
    await owner.call('PATCH', `/documents/${documentId}/fields`, { paid })
    expect(await unclear()).toMatchObject({ amount })
  }
})

it('notes a part payment on the bill that it names without its letters, not on one of the same sum', async () => {
  const bill = (number: string, gross: string) =>
    owner.upload(`Malerbetrieb Sommer\nRechnung Nr. ${number}\nDatum: ${today}\nBrutto ${gross}`)
  // The instalment of 595 is half of the first bill and exactly the sum of the second. The number
  // in the purpose, though without "MB-", has to count for more than the fitting sum.
  await bill('MB-2026-0815', '1.190,00')
  await bill('MB-2026-0816', '595,00')
  await send('mb.csv', table(`${today};Malerbetrieb Sommer;Rechnung 2026-0815, 1. Rate;-595,00`), {
    mapping: MAPPING,
  })
  expect(await matchOf('MB-2026-0815')).toMatchObject({ kind: 'partial', paidAmount: 595 })
  expect(await matchOf('MB-2026-0816')).toBeUndefined()
})

/** Writes an invoice of our own. */
async function issue(billingType: string, recipient: string, unitPrice: number) {
  // Sets the next number of the range, so that invoices of two billing types can end in the same
  // digits and differ in their prefix alone.
  await owner.call('PUT', `/invoices/number-ranges/${billingType}`, { nextSeq: 701 })
  const positions = [{ description: 'Regal', quantity: 1, unit: 'Stk', unitPrice }]
  // Due yesterday, so that an unpaid invoice shows up among those to be reminded of.
  const days = { serviceDate: todayIso(), dueDate: addDays(todayIso(), -1) }
  const meta = { billingType, recipient: `${recipient}\nRebenweg 1`, ...days, positions }
  const { id } = (await owner.call('POST', '/editor-docs', { kind: 'invoice', meta })).body
  // The draft gets its number when it is finalized, so it is read from this answer.
  const { number }: { number: string } = (await owner.call('POST', `/invoices/${id}/finalize`)).body
  return { id, number }
}

it.each([
  [200, 200, 'RE-', '238,00', 'full'],
  [300, 300, 'Rechnung ', '357,00', 'full'],
  [400, 500, 'RE-', '480,00', undefined],
])(
  'takes no payment (%i) for the advance invoice of another customer',
  async (net, other, word, euros, kind) => {
    const { number: paid } = await issue('rechnung', 'Cora Lang', net)
    const { number: open } = await issue('abschlagsrechnung', 'Doro Kern', other)
    // Guards the setup: without equal digits behind the three-character prefixes the two invoices
    // could not be confused, and the test would prove nothing.
    expect(open.slice(3)).toBe(paid.slice(3))
    // The prices are net. With 19 % tax 200 becomes 238 and 300 becomes 357, which fit; 400
    // becomes 476, so the 480 of the last case match nothing.
    const row = `${today};Cora Lang;${word}${paid.slice(3)};${euros}`
    await send('cora.csv', table(row, row), { mapping: MAPPING })
    const match = await matchOf(paid)
    expect(match?.kind).toBe(kind)
    expect(await matchOf(open)).toBeUndefined()

    if (match) await confirm([match.id]) // the second transfer is left over
    const { items } = await owner.get('/invoices/dunning')
    // The second transfer has no invoice left. It must not settle the advance invoice of the other
    // customer, which has to stay among those to be reminded of.
    expect(items).toContainEqual(expect.objectContaining({ invoiceNumber: open }))
  },
)

it('offers the money of who names a cancelled invoice for the one that was written instead', async () => {
  const wrong = await issue('rechnung', 'Ada Weber', 900)
  await owner.call('POST', `/invoices/${wrong.id}/cancel`)
  const { number } = await issue('rechnung', 'Ada Weber', 800)
  // 800 and 19 % tax make 952, the sum of the new invoice, while the text still names the
  // cancelled one.
  await send('ada.csv', table(`${today};Ada Weber;Rechnung ${wrong.number};952,00`), { mapping: MAPPING })
  const reasons = [{ label: 'Name stimmt' }, { label: 'Betrag stimmt' }]
  // The number is missing from the reasons because it does not fit, and so the match is left for a
  // person to confirm.
  expect(await matchOf(number)).toMatchObject({ reasons, bulk: false })
})

it('takes the day of a bill for no number of another one', async () => {
  const bill = (number: string, gross: string) =>
    owner.upload(`Dachdecker Petersen GmbH\nRechnung Nr. ${number}\nDatum: 12.11.2026\nBrutto ${gross}`)
  await bill('DP-12', '900,00')
  await bill('DP-15', '613,00')
  // The purpose gives the day of the bill, 12.11.2026, where one expects a number. Its 12 must not
  // point to DP-12; sender and sum lead to DP-15.
  const row = '20.11.2026;Dachdecker Petersen GmbH;Rechnung 12.11.2026;-613,00'
  await send('dp.csv', table(row), { mapping: MAPPING })
  expect(await matchOf('DP-15')).toMatchObject({ kind: 'full' })
  expect(await matchOf('DP-12')).toBeUndefined()
})

it('ticks no bill whose direct debit came back, but the second try, and the month before it', async () => {
  const lines = ['Funknetz West AG', 'Rechnung Nr. FW-2210', 'Datum: 01.10.2026', 'Brutto 71,40']
  await owner.upload(lines.join('\n'))
  // Reads in some rows and tells what is then suggested for the bill: whether it may be confirmed
  // in bulk, the warnings, and the day of the booking.
  const read = async (...rows: string[]) => {
    await send('fw.csv', table(...rows), { mapping: MAPPING })
    const { bulk, warnings, booking } = await matchOf('FW-2210')
    return [bulk, warnings, booking.date]
  }
  const debit = (day: string) => `${day};Funknetz West;Einzug FW-2210;-71,40`
  const back = (day: string) => `${day};FUNKNETZ WEST AG;Ruecklastschrift;71,40`
  expect(await read(debit('05.10.2026'))).toEqual([true, [], '2026-10-05'])
  // The return does not name the bill. It is tied to the debit of three days before, which stays
  // suggested but with a warning and no longer in bulk.
  expect(await read(back('08.10.2026'))).toEqual([false, ['Am 08.10.2026 zurückgebucht.'], '2026-10-05'])
  // The second try has not come back, so it replaces the first as the suggestion.
  expect(await read(debit('12.10.2026'))).toEqual([true, [], '2026-10-12'])
  // A debit and its return in the month after cancel each other out and leave the booking of
  // 12.10. as it was.
  expect(await read(debit('05.11.2026'), back('09.11.2026'))).toEqual([true, [], '2026-10-12'])

  await confirm([(await matchOf('FW-2210')).id])
  // This return comes after the bill was confirmed. The bill keeps its mark, and the booking's
  // text says so, which leaves the decision to a person.
  await send('fw.csv', table(back('02.12.2026')), { mapping: MAPPING })
  const { unmatched } = await overview()
  const purposes = unmatched.filter(({ amount }) => amount === 71.4).map(({ purpose }) => purpose)
  expect(purposes).toContain('„Funknetz West AG FW-2210“ gilt noch als bezahlt. Ruecklastschrift')
  expect(purposes).toContain('Ruecklastschrift')
})

it('ticks no invoice of the firm whose direct debit went back together with the bank’s fee', async () => {
  const sent = {
    'R-17': 'TK-7719',
    'Tischlerei Kessler': 'Autohaus Wendel',
    'Glas Mayr': 'Tischlerei Kessler',
  }
  // The order of the pairs matters, as replace changes the first place it finds. The customer is
  // renamed before the sender gets the customer's old name; otherwise that name would stand in the
  // text twice. The result is an invoice that the firm itself has sent.
  const xml = Object.entries(sent).reduce((text, [old, now]) => text.replace(old, now), sampleInvoice)
  await owner.upload(new File([xml], 'TK-7719.xml', { type: 'application/xml' }))
  const read = async (text: string, amount: string) => {
    await send('tk.csv', table(`${today};Autohaus Wendel;${text};${amount}`), { mapping: MAPPING })
    return (await matchOf('TK-7719')).warnings
  }
  expect(await read('Einzug TK-7719', '99,00')).toEqual([])
  // A larger sum going out to the same customer is not yet a return, so the suggestion stays
  // without a warning.
  expect(await read('Provision', '-111,00')).toEqual([])
  // The bank took 99.00 and its fee of 7.50 in one sum, 106.50. The return has to be recognised
  // although the amounts are not equal.
  expect(await read('Ruecklastschrift 99,00 + 7,50', '-106,50')).toEqual([`Am ${today} zurückgebucht.`])
})
