/*
 * Runs the tax features against a test server through its HTTP interface: deadlines, the DATEV
 * preview, upload links and questionnaires. All tests share one server and the first client in the
 * list, and what one test files is still there for the next. So the order matters, and several
 * tests pick months or invoice numbers of their own to keep their counts apart. Uploads are plain
 * texts laid out like invoices and receipts.
 */
import { addDays, addMonths, todayIso } from '@vandrel/shared'
import type { DatevPreview } from '@vandrel/shared/wire/datev'
import type { TaxClient } from '@vandrel/shared/wire/taxClients'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let token: string
let client: TaxClient
/**
 * Calls as the director and returns only the body, so tests that need the status use server.call
 * directly.
 */
const call = async (method: string, path: string, body?: object) =>
  (await server.call(method, path, body, token)).body
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('director')
  client = (await call('GET', '/stb/mandanten')).items[0]
})
afterAll(() => server.stop())

it('puts the deadlines of the next weeks into the clients’ files, each once', async () => {
  // Counted from today, so the returns found differ from run to run; the test compares counts with
  // the list instead of fixed dates.
  const period = { from: todayIso(), to: addDays(todayIso(), 60) }
  const { items } = await call('GET', `/stb/fristen?from=${period.from}&to=${period.to}`)
  expect(items.length).toBeGreaterThan(2)
  expect(await call('POST', '/stb/fristen/uebernehmen', period)).toEqual({
    created: items.length,
    skipped: 0,
  })
  // The second run finds each title with the same note in its case and skips them all.
  expect(await call('POST', '/stb/fristen/uebernehmen', period)).toEqual({
    created: 0,
    skipped: items.length,
  })
  // Holds only as long as nothing else has put a deadline into this client's file.
  const file = await call('GET', `/cases/${client.caseId}`)
  expect(file.deadlines.length).toBe(
    items.filter(({ mandantId }: { mandantId: string }) => mandantId === client.id).length,
  )

  // Without the extension of time they are due a month earlier, also those that stand in the file already.
  await call('PUT', `/stb/mandanten/${client.id}`, { ...client, dauerfrist: false })
  // The moved entries are what is counted as created here, because their note names the old rule.
  expect((await call('POST', '/stb/fristen/uebernehmen', period)).created).toBeGreaterThan(0)
  const due = (await call('GET', `/stb/fristen?from=${period.from}&to=${period.to}`)).items
  const { deadlines } = await call('GET', `/cases/${client.caseId}`)
  // Checks that title and day stand together in the file: a return that kept its old day would
  // fail.
  for (const { label: title, dueDate, mandantId } of due)
    if (mandantId === client.id) expect(deadlines).toContainEqual(expect.objectContaining({ title, dueDate }))
  // Puts the extension back, since the other tests use the same client.
  await call('PUT', `/stb/mandanten/${client.id}`, client)
})

it('books a supplier’s final invoice without the partial ones before it, but one paid by card whole, and names one that came twice', async () => {
  const office = await archiveOf(server, 'owner')
  // Uploads an invoice dated in March 2026 and confirms it. The sums in more decide how each case
  // is to be booked.
  const bill = async (sender: string, number: string, net: string, tax: string, ...more: string[]) => {
    const sums = [`Netto ${net}`, `USt 19 % ${tax}`, ...more]
    const head = [sender, 'Rechnung', `Rechnungsnummer: ${number}`, `Rechnungsdatum: 05.03.2026`]
    const { id } = await office.upload([...head, ...sums].join('\n'))
    await office.call('POST', `/documents/${id}/confirm`, {})
  }
  await bill('Dachbau Moser GmbH', 'AR-77', '500,00', '95,00', 'Brutto 595,00')
  // The final invoice comes to 1,190.00, of which 595.00 was already booked with AR-77, so 595.00
  // remains to be booked.
  const rest = ['Brutto 1.190,00', 'abzüglich Rechnung AR-77 595,00', 'Zahlbetrag 595,00']
  await bill('Dachbau Moser GmbH', 'SR-78', '1.000,00', '190,00', ...rest)
  // Nothing is left to pay here, yet the whole 119.00 is booked: a payment by card is not an
  // earlier invoice.
  await bill('Nagel & Co. KG', 'W-9', '100,00', '19,00', 'Brutto 119,00', 'mit Karte 119,00', 'Offen 0,00')
  await bill('Maler Vogel', '14', '500,00', '95,00', 'Brutto 595,00')
  // A deposit in cash has no invoice of its own either, so invoice 15 is booked with 1,190.00 and
  // not with the 1,071.00 still to pay.
  const deposit = ['Anzahlung bar 119,00', 'Zahlbetrag 1.071,00', 'zahlbar in 14 Tagen']
  await bill('Maler Vogel', '15', '1.000,00', '190,00', 'Brutto 1.190,00', ...deposit)
  // Only invoice 14 has been uploaded for this supplier. Its 595.00 is taken off, while the 119.00
  // of the unknown invoice 9 stays in: 1,190.00 - 595.00 = 595.00.
  const unknownToo = ['abzüglich Rechnung 14 595,00', 'abzüglich Rechnung 9 119,00', 'Zahlbetrag 476,00']
  await bill('Maler Vogel', '16', '1.000,00', '190,00', 'Brutto 1.190,00', ...unknownToo)

  // A credit note that is set off lowers what is paid, not what is booked: 595.00 and not 476.00,
  // although the line also mentions SR-78.
  const setOff = ['Brutto 595,00', 'abzüglich Gutschrift GB-12 zu Rechnung SR-78 -119,00', 'Zu zahlen 476,00']
  await bill('Dachbau Moser GmbH', 'SR-79', '500,00', '95,00', ...setOff)

  await bill('Glas Mayr', 'G-500', '300,00', '57,00', 'Brutto 357,00')
  // Same supplier and number but another sum, so the match can't rest on the amount.
  await bill('Glas Mayr', 'G-500', '200,00', '38,00', 'Brutto 238,00', 'Korrigierte Rechnung')

  const { bookings, notes }: DatevPreview = await office.get('/datev/preview?month=2026-03')
  // Counts over the whole of March, so another pair of duplicates dated in that month before this
  // test would break it.
  expect(notes.filter(({ reason }) => reason.startsWith('Steht zweimal da'))).toHaveLength(1)
  // Keyed by the invoice number, so the two G-500 would fall together here; they are checked
  // through the note alone.
  const booked = new Map(bookings.map(({ invoiceNumber, amount }) => [invoiceNumber, amount]))
  expect(['AR-77', 'SR-78', 'SR-79', 'W-9', '14', '15', '16'].map((number) => booked.get(number))).toEqual([
    595, 595, 595, 119, 595, 1190, 595,
  ])
})

it('names a receipt without a number that two colleagues have photographed', async () => {
  const office = await archiveOf(server, 'owner')
  const receipt = async (day: string, photo: string) => {
    // The last line differs for each photo, so no two uploads have the same text, even when they
    // show the same receipt.
    const lines = ['Baumarkt Hoffmann GmbH', 'Quittung', `Datum: ${day}`, 'Brutto 119,00', photo]
    const { id } = await office.upload(lines.join('\n'))
    await office.call('POST', `/documents/${id}/confirm`, {})
  }
  await receipt('05.02.2026', 'Foto 1')
  // Same shop and sum on another day: this one must not be named as a duplicate.
  await receipt('06.02.2026', 'Foto 2')
  await receipt('05.02.2026', 'Foto 3')
  const { bookings, notes }: DatevPreview = await office.get('/datev/preview?month=2026-02')
  const sameDay = bookings.filter(({ party, date }) => party.includes('Hoffmann') && date === '2026-02-05')
  // Both stay booked. The note only points out the pair and takes nothing away.
  expect(sameDay).toHaveLength(2)
  expect(notes.filter(({ reason }) => reason.startsWith('Steht zweimal da'))).toHaveLength(1)
})

it('names a receipt among what is left out when nobody has said what it is', async () => {
  const office = await archiveOf(server, 'owner')
  // The text gives neither a kind nor a date. The amount is set by hand below, so what is still
  // lacking is the kind.
  const { id: documentId } = await office.upload('Zerknittert 7')
  await office.move([documentId], 'Rechnungen')
  await office.call('PATCH', `/documents/${documentId}/fields`, { amount: 45.9 })
  await office.call('POST', `/documents/${documentId}/confirm`, {})
  // Without a date on the paper, the test looks for it in the current month.
  const { notes } = await office.get(`/datev/preview?month=${todayIso().slice(0, 7)}`)
  expect(notes).toContainEqual(
    expect.objectContaining({ documentId, reason: 'Die Art des Belegs fehlt.', excluded: true }),
  )
})

it('files what a client sends in by links in that client’s file, and shows the firm’s look there', async () => {
  await call('PUT', '/branding', { name: 'Steuerbüro Lindenhof', accent: '#2B4C9B', logo: null })
  const { path } = await call('POST', `/stb/mandanten/${client.id}/upload-link`, { days: 30 })
  // The path is '/s/' and the token, so slice(3) leaves the token. No login is sent along, as the
  // client has none.
  const look = await server.call('GET', `/public/branding/link/${path.slice(3)}`)
  expect(look.body).toMatchObject({ name: 'Steuerbüro Lindenhof', onAccent: '#FFFFFF' })

  const { link, fields } = await call('POST', `/stb/mandanten/${client.id}/fragebogen`, {})
  expect(fields.length).toBeGreaterThan(3)
  // Also sent without a login; the link alone must lead the answers to the right case.
  const sent = await server.call('POST', `/public/forms/${link.slice(3)}/submissions`, {
    data: { name: 'Blum' },
  })
  expect(sent.status).toBe(201)

  // The content and the name are the same each time, so a repeated call stands for the same file
  // sent again.
  const sendReceipt = async (to: string) => {
    const form = new FormData()
    form.append('file', new File(['Kassenbuch'], 'Kasse.txt', { type: 'text/plain' }))
    expect((await server.call('POST', `${to}/upload`, form)).status).toBe(201)
  }
  await sendReceipt(path)
  await sendReceipt(path) // as after a lost answer
  const file = await call('GET', `/cases/${client.caseId}`)
  // The list must match in full: the second upload was answered with 201 but added no second
  // 'Kasse'. An earlier test that filed papers for this client would break this.
  expect(file.documents.map(({ title }: { title: string }) => title).sort()).toEqual([
    'Fragebogen Einkommensteuer',
    'Kasse',
  ])

  // Another client sends the same paper: the office hears of it, and both files have it.
  const [, other] = (await call('GET', '/stb/mandanten')).items
  const { path: otherPath } = await call('POST', `/stb/mandanten/${other.id}/upload-link`, { days: 30 })
  await sendReceipt(otherPath)
  await sendReceipt(otherPath)
  // The array must have exactly one entry, so the repeated upload is dropped here as well, while
  // the copy in the first client's file doesn't keep this one out.
  expect((await call('GET', `/cases/${other.caseId}`)).documents).toMatchObject([{ title: 'Kasse' }])
  const { items } = await call('GET', '/notifications')
  const arrivals = items.filter(({ body }: { body?: string }) => body === 'Kasse.txt')
  // Four uploads lead to two notices, one for each client, with the latest first.
  expect(arrivals.map(({ title }: { title: string }) => title)).toEqual(
    [other, client].map(({ name }) => `Über den Link von ${name} angekommen`),
  )
})

it('neither pays nor books what a client’s supplier has billed, unless the bill is the office’s own', async () => {
  const office = await archiveOf(server, 'director')
  const { path } = await call('POST', `/stb/mandanten/${client.id}/upload-link`, { days: 30 })
  const lines = ['Farben Maximilian GmbH', 'Rechnung Nr. FM-90211', 'Datum: 05.03.2026', 'Brutto 499,80']
  const form = new FormData()
  form.append(
    'file',
    new File([[...lines, 'Zahlbar bis 11.01.2027'].join('\n')], 'FM.txt', { type: 'text/plain' }),
  )
  // The upload doesn't give its id to this test, so the new document is found by comparing the
  // client's file before and after.
  const idsInFile = async () =>
    (await call('GET', `/cases/${client.caseId}`)).documents.map(({ id }: { id: string }) => id)
  const before = await idsInFile()
  await server.call('POST', `${path}/upload`, form)
  const { id } = await office.whenRead((await idsInFile()).find((id: string) => !before.includes(id)))
  await office.call('POST', `/documents/${id}/confirm`, {})

  // Three places where a bill of the office would show up: its payment deadline, the bookings of
  // its month and the table of open invoices.
  const counted = async () => [
    (await office.get(`/documents/${id}`)).deadlines.length,
    (await office.get('/datev/preview?month=2026-03')).bookings.filter(
      ({ documentId }: { documentId: string }) => documentId === id,
    ).length,
    (await office.table('Offene Rechnungen', { q: 'FM-90211' })).total,
  ]
  // The bill was sent in by the client and is for the client to pay, so it may appear in none of
  // the three.
  expect(await counted()).toEqual([0, 0, 0])
  // Moving it among the office's incoming invoices makes it the office's own, and it then counts
  // once in each place.
  await office.move([id], 'Eingangsrechnungen')
  expect(await counted()).toEqual([1, 1, 1])

  const forClient =
    'Notariat Sommer\nStiftung Lindenhof\nRechnung Nr. 12\nBrutto 119,00\nZahlbar bis 11.01.2027'
  const { id: ownId } = await office.upload(forClient)
  await office.move([ownId], 'Belege')
  // The reverse case: a bill that the office has uploaded itself keeps its payment deadline, even
  // when it is assigned to the client's case.
  await office.call('PATCH', `/documents/${ownId}`, { caseId: client.caseId })
  expect((await office.get(`/documents/${ownId}`)).deadlines).toMatchObject([{ kind: 'payment' }])
})

it('names the client beside the deadline of a notice: all get the same ones from the same tax office', async () => {
  const office = await archiveOf(server, 'director')
  const { id } = await office.upload('Finanzamt Heilbronn\nBescheid\nZahlbar bis 11.01.2027\nBetrag 912,00')
  const deadlines = async () => (await office.get(`/documents/${id}`)).deadlines
  expect(await deadlines()).toMatchObject([{ kind: 'payment' }])
  // Read from the text alone, the notice says nothing about which client it concerns.
  expect(await deadlines()).not.toMatchObject([{ caseName: client.name }])
  await office.call('PATCH', `/documents/${id}`, { caseId: client.caseId })
  // The name appears as soon as the case is set, without a new upload.
  expect(await deadlines()).toMatchObject([{ caseName: client.name }])
})

it('sums a month’s bookings to the cent, and says what is left out', async () => {
  const owner = await server.tokenOf('owner')
  // Counted from today, because this test looks at bookings dated relative to the run.
  const [month, lastMonth] = [0, -1].map((months) => addMonths(todayIso(), months).slice(0, 7))
  const preview = (of: string) => server.call('GET', `/datev/preview?month=${of}`, undefined, owner)
  const { notes } = (await preview(month!)).body
  expect(notes.some(({ excluded }: { excluded: boolean }) => excluded)).toBe(true)
  const { body } = await preview(lastMonth!) // on the first of a month, nothing has been booked yet
  // Each amount is rounded to whole cents before adding, since sums of decimal fractions drift:
  // 0.1 + 0.2 is not exactly 0.3.
  const cents = body.bookings.reduce(
    (sum: number, { amount }: { amount: number }) => sum + Math.round(amount * 100),
    0,
  )
  // Without this, a month with no bookings would pass the comparison below with 0 on both sides.
  expect(cents).not.toBe(0)
  expect(Math.round(body.total * 100)).toBe(cents)

  // Somebody has set the month in which it is booked.
  const [{ documentId, amount }] = body.bookings
  await server.call('PUT', `/documents/${documentId}/booking-period`, { period: '2020-01' }, owner)
  // The total equals the one amount and the list has one entry, so nothing else is booked in
  // January 2020.
  expect((await preview('2020-01')).body).toMatchObject({ total: amount, bookings: [{ documentId }] })
  // The booking has moved and isn't counted in both months.
  expect((await preview(lastMonth!)).body.bookings).toHaveLength(body.bookings.length - 1)
})
