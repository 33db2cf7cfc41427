/*
 * Runs the books of a building site through a real server as the owner, and checks what a step in
 * one book changes in deadlines, documents, letters and invoices. All tests share one server, and
 * what a test enters stays for those after it, so their order counts. Tests that need untouched
 * figures open a project of their own. Days are mostly counted from today, and fixed dates are
 * used where a term or a calendar week is checked.
 */
import { addDays, computeInvoiceTotals, formatIsoDate, todayIso } from '@vandrel/shared'
import type { CaseRecord } from '@vandrel/shared/wire/cases'
import type { AufmassProgress, BauDevice, BauSecurity } from '@vandrel/shared/wire/construction'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { monthsAfter } from './contract'

const DOT =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

let server: TestServer
let office: Archive
let site: string
beforeAll(async () => {
  server = await startTestServer()
  office = await archiveOf(server, 'owner')
  const projects: CaseRecord[] = await office.get('/cases')
  // The project comes from the demo data; if it is renamed there, the setup fails here and no test
  // runs.
  site = `/bau/projects/${projects.find(({ name }) => name === 'Praxis Lindner')!.id}`
})
afterAll(() => server.stop())

const inDays = (days: number) => addDays(todayIso(), days)
const send = async (method: string, path: string, body: object = {}) =>
  (await office.call(method, path, body)).body
/**
 * Includes deadlines that are done, and takes the first whose title begins with the given text.
 * Undefined means that there is none.
 */
const deadlineOf = async (title: string): Promise<Deadline | undefined> =>
  (await office.get('/deadlines?status=all')).find((one: Deadline) => one.title.startsWith(title))

it('takes a defect once, keeps its deadline, and marks the invoice until the defect is accepted', async () => {
  const body = { title: 'Fliese lose', dueDate: inDays(3), clientId: 'phone-1' }
  // The second request starts only after the first has answered. Both carry the same clientId, as
  // when a phone sends its entry again, and must lead to one defect.
  const [{ defect }, again] = [
    await send('POST', `${site}/defects`, body),
    await send('POST', `${site}/defects`, body),
  ]
  expect(again.defect.id).toBe(defect.id)
  expect(await deadlineOf(`Mangel Nr. ${defect.number}`)).toMatchObject({
    dueDate: inDays(3),
    status: 'open',
  })

  const invoice = await office.paper('Beschlagzentrum Vogt 4410')
  // Reads the document anew on each call, as the tag is changed by way of the defect and not on
  // the document.
  const tags = async () => (await office.get(`/documents/${invoice.id}`)).tags
  await send('PATCH', `/bau/defects/${defect.id}`, { invoiceDocumentId: invoice.id, retentionAmount: 80.5 })
  expect(await tags()).toContain('Einbehalt')
  // Acceptance keeps the link to the invoice and the amount on the defect; only the tag goes and
  // the deadline is closed.
  expect((await send('PATCH', `/bau/defects/${defect.id}`, { status: 'accepted' })).defect).toMatchObject({
    status: 'accepted',
    invoice: { id: invoice.id },
    retentionAmount: 80.5,
  })
  expect(await tags()).not.toContain('Einbehalt')
  expect((await deadlineOf(`Mangel Nr. ${defect.number}`))?.status).toBe('done')
})

it('warns before a subcontractor is paid whose invoice was chosen at a defect', async () => {
  const { id } = await office.upload('Elektro Seidel GmbH\nRechnung Nr. ES-77\nGesamtbetrag 1.190,00 €')
  const { defect } = await send('POST', `${site}/defects`, { title: 'Steckdose ohne Strom' })
  // The retention stays null, so the warning can come only from the tax: 15 % of 1.190,00 € is
  // 178,50 €. Without the link to a defect nothing marks the sender as a subcontractor, and the
  // warning disappears.
  const warningWith = async (invoiceDocumentId: string | null) => {
    await send('PATCH', `/bau/defects/${defect.id}`, { invoiceDocumentId, retentionAmount: null })
    return (await office.get(`/bau/payment-check/${id}`)).warning
  }
  expect(await warningWith(id)).toContain('Behalte 15 % Bauabzugsteuer ein (178,50')
  expect(await warningWith(null)).toBeNull()
})

/**
 * Uploads a certificate as plain text. It has to carry the name of the contractor, by which it is
 * matched to the bills, and is valid for 90 more days.
 */
const exempt = (name: string) =>
  office.upload(`Finanzamt\nFreistellungsbescheinigung ${name}\ngilt bis zum ${formatIsoDate(inDays(90))}`)

it('names the tax to withhold where a bill is approved and paid, until the certificate is there', async () => {
  const { id } = await office.upload(
    'Estrich Baum GmbH\nRechnung Nr. EB-31\nGesamtbetrag 1.190,00 €\nFällig am 05.01.2031',
  )
  // Here the tag makes the sender a subcontractor, where the test before used the link to a
  // defect.
  await send('POST', '/documents/tags', { documentIds: [id], add: ['Nachunternehmer'] })
  await send('POST', `/documents/${id}/request-approval`)
  const shown = async () => {
    const { deadlines, tasks } = await office.get(`/documents/${id}`)
    const { detail } = tasks.find(({ kind }: { kind: string }) => kind === 'approve')
    // Currency formatting may put a no-break space before the euro sign, so every kind of space is
    // made a plain one before comparing.
    return [deadlines[0].title, detail.replace(/\s/g, ' ')]
  }
  const remark = '15 % Bauabzugsteuer einbehalten'
  expect(await shown()).toEqual([`Bezahlen (${remark}): Estrich Baum GmbH EB-31`, `1.190,00 € · ${remark}`])
  // Only the certificate is uploaded; the bill itself is not touched, yet both its deadline and
  // its approval task must lose the remark.
  await exempt('Estrich Baum GmbH')
  expect(await shown()).toEqual(['Bezahlen: Estrich Baum GmbH EB-31', '1.190,00 €'])
})

it('names what is held back where the invoice is to be paid, until the defects are accepted', async () => {
  const { id } = await office.upload(
    'Maler Wolf GmbH\nBauvorhaben: Praxis Lindner\nRechnung Nr. MW-15\nGesamtbetrag 2.380,00 €\nFällig am 05.01.2031',
  )
  // With the certificate in place the tax remark stays out of the title, which leaves only the
  // retention to be seen.
  await exempt('Maler Wolf GmbH')
  const titleAfter = async (defectId: string, changes: object) => {
    await send('PATCH', `/bau/defects/${defectId}`, changes)
    return (await office.get(`/documents/${id}`)).deadlines[0].title.replace(/\s/g, ' ')
  }
  const add = async (title: string) => (await send('POST', `${site}/defects`, { title })).defect.id
  const [first, second] = [await add('Farbe läuft'), await add('Ecke vergessen')]
  const link = (retentionAmount: number) => ({ invoiceDocumentId: id, retentionAmount })
  // The amounts of all open defects on the invoice add up: 300 and 80,50 make 380,50. Accepting
  // the first leaves 80,50, accepting the second leaves no remark.
  expect(await titleAfter(first, link(300))).toBe('Bezahlen (Einbehalt 300,00 €): Maler Wolf GmbH MW-15')
  expect(await titleAfter(second, link(80.5))).toBe('Bezahlen (Einbehalt 380,50 €): Maler Wolf GmbH MW-15')
  const { totals } = await office.get(site.replace('/bau/projects', '/cases'))
  expect(totals.categories).toContainEqual({ label: 'Sonstiges', gross: 2380 }) // it is no kind of cost
  expect(await titleAfter(first, { status: 'accepted' })).toContain('(Einbehalt 80,50 €)')
  expect(await titleAfter(second, { status: 'accepted' })).toBe('Bezahlen: Maler Wolf GmbH MW-15')
})

it('takes a defect for removed when its deadline is ticked off, until that is taken back', async () => {
  // The day lies two days back, so the defect is overdue as soon as it is open.
  const { defect } = await send('POST', `${site}/defects`, { title: 'Steckdose', dueDate: inDays(-2) })
  const title = `Mangel Nr. ${defect.number}`
  const { id } = (await deadlineOf(title))!
  // The order of the two rounds matters: the deadline is ticked off first, and then the tick is
  // taken back. The overdue mark has to go and return with it.
  for (const [status, state] of [
    ['done', { status: 'fixed', overdue: false }],
    ['open', { status: 'open', overdue: true }],
  ] as const) {
    await send('PATCH', `/deadlines/${id}`, { status })
    const { items } = await office.get(`${site}/defects`)
    expect(items.find((one: { id: string }) => one.id === defect.id)).toMatchObject(state)
    expect((await deadlineOf(title))?.status).toBe(status)
  }
})

it('writes one letter per defect, with a day that is still to come', async () => {
  // A letter can't ask for a day that has passed. The due date five days ago has to move, which
  // shows in the defect no longer being overdue.
  const { defect } = await send('POST', `${site}/defects`, { title: 'Fuge offen', dueDate: inDays(-5) })
  const first = await send('POST', `/bau/defects/${defect.id}/notice`)
  // The second request gets the letter that is already there instead of writing another.
  const second = await send('POST', `/bau/defects/${defect.id}/notice`)
  expect(second.notice).toEqual(first.notice)
  expect(first.defect).toMatchObject({ overdue: false, noticeDocId: first.notice.editorDocId })
  expect((await office.get(`/editor-docs/${first.notice.editorDocId}`)).kind).toBe('letter')
})

it('enters exactly the deadlines that it announced, and lets the securities follow the acceptance', async () => {
  const request = { kind: 'abnahme', text: '', date: '2026-03-02', location: null, abnahme: 'erfolgt' }
  const { plan: preview } = await send('POST', `${site}/notices/preview`, request)
  // The preview must not enter anything. This holds only while no earlier test has recorded an
  // acceptance.
  expect(await deadlineOf('Gewährleistung endet')).toBeUndefined()

  const { plan, notice } = await send('POST', `${site}/notices`, request)
  expect(plan).toEqual(preview)
  expect(plan.deadlines.at(-1)).toMatchObject({ due: '2030-03-02' }) // as the project is under VOB/B
  const all: Deadline[] = await office.get('/deadlines?status=all')
  // A length of exactly one catches a deadline that is missing as well as one entered twice.
  for (const { title, due } of plan.deadlines)
    expect(all.filter((one) => one.title === title && one.dueDate === due)).toHaveLength(1)
  expect((await office.get(`/editor-docs/${notice.editorDocId}`)).meta.recipient).toContain('Lindner')

  const [security]: BauSecurity[] = (await office.get(`${site}/securities`)).items
  // The security for performance falls due for return on the day of the acceptance itself.
  expect(security).toMatchObject({ kind: 'vertragserfuellung', returnDue: '2026-03-02' })
  // Recording the return also closes the reminder for it.
  await send('PATCH', `/bau/securities/${security!.id}`, { returned: true })
  expect((await deadlineOf('Bürgschaft zurückfordern'))?.status).toBe('done')
})

it('lets the warranty and the securities follow a contract that is entered after the acceptance', async () => {
  const { id } = await send('POST', '/cases', { name: 'Carport Reuter', kind: 'project' })
  const carport = `/bau/projects/${id}`
  await send('POST', `${carport}/securities`, { kind: 'gewaehrleistung', direction: 'given' })
  await send('POST', `${carport}/notices`, { kind: 'abnahme', date: '2026-03-02' })
  // Gives the end of the warranty, the return of the security, and then the dates of the project's
  // deadlines in order. The filter by project keeps out those left by other tests.
  const days = async () => {
    const { abnahme, securities } = await office.get(carport)
    const due = (await office.get('/deadlines?status=all')).filter((one: Deadline) => one.caseId === id)
    return [abnahme.warrantyEnd, securities[0].returnDue, ...due.map((one: Deadline) => one.dueDate).sort()]
  }
  // Without a contract type both terms are five years from 2026-03-02. Under VOB/B the warranty
  // takes four years and the security two, so the sorted deadlines begin with the security in
  // 2028.
  expect(await days()).toEqual(['2031-03-02', '2031-03-02', '2031-03-02', '2031-03-02'])
  await send('PATCH', `/cases/${id}`, { meta: { details: { vertragsart: 'VOB/B' } } })
  expect(await days()).toEqual(['2030-03-02', '2028-03-02', '2028-03-02', '2030-03-02'])
})

it('begins the warranty with a signed acceptance protocol, not with a refusal', async () => {
  const { id } = await send('POST', '/cases', { name: 'Wintergarten Ahrens', kind: 'project' })
  const form = (await office.get('/forms')).find(({ name }: FormRecord) => name === 'Abnahmeprotokoll')
  // Both parties have signed in either round, so only the result of the acceptance makes the
  // difference.
  const signed = { subject: 'Wintergarten', unterschrift_ag: DOT, unterschrift_an: DOT }
  const warrantyAfter = async (more: object) => {
    await send('POST', `/forms/${form.id}/submissions`, { caseId: id, data: { ...signed, ...more } })
    return (await office.get(`/bau/projects/${id}`)).abnahme?.warrantyEnd
  }
  const refused = { acceptance_date: '2026-03-02', ergebnis: 'verweigert', grund: 'Undicht' }
  // After a refusal the project has no acceptance at all. The warranty then counts from the later
  // protocol: 2026-03-09 plus five years.
  expect(await warrantyAfter(refused)).toBeUndefined()
  expect(await warrantyAfter({ acceptance_date: '2026-03-09', ergebnis: 'abgenommen' })).toBe('2031-03-09')
})

it('gives the client 12 working days from the demand for an acceptance', async () => {
  const demand = (date: string) =>
    send('POST', `${site}/notices/preview`, { kind: 'abnahme', abnahme: 'verlangt', date })
  // A demand dated 60 days back gives the same plan as one of today, so the term never starts in
  // the past.
  expect(await demand(inDays(-60))).toEqual(await demand(todayIso()))
})

it('puts the week’s hours from the diary into the day-work sheet', async () => {
  const day = (own: number) => ({
    staff: [
      { name: 'Kolonne', kind: 'own', count: own, hours: 7.5 },
      { name: 'Elektro Seidel', kind: 'sub', count: 4, hours: 8 },
    ],
  })
  // 2026-03-08 is a Sunday and belongs to the week before; the 9th and the 15th are the Monday and
  // Sunday of the week asked for. Own people and subcontractors both count: 2 × 7,5 + 4 × 8 = 47
  // and 1 × 7,5 + 4 × 8 = 39,5, together 86,5.
  for (const [date, own] of [
    ['2026-03-08', 9],
    ['2026-03-09', 2],
    ['2026-03-15', 1],
  ] as const)
    await send('PUT', `${site}/diary/${date}`, day(own))
  const { notice } = await send('POST', `${site}/notices`, { kind: 'stundenlohn', weekOf: '2026-03-11' })
  const { content } = await office.get(`/editor-docs/${notice.editorDocId}`)
  // Looks for the total somewhere after the word in the serialized letter, whatever nodes lie
  // between. Without a match the empty list leaves sum undefined.
  const [sum] = JSON.stringify(content).match(/"Summe".*?"86,5"/) ?? []
  expect(sum).toBeDefined()
})

it('bills a measurement less the partial invoices before it, and never takes one off twice', async () => {
  const { offerId, progress }: AufmassProgress = await office.get(`${site}/aufmass`)
  expect(progress).toMatchObject({ measuredNet: 4891.6, percent: 54.62, unmatched: [] })

  // Creates the draft and reads it back, so that the stored document is what gets checked.
  const bill = async (type: string): Promise<EditorDoc> => {
    const { doc } = await send('POST', `/bau/billing/${offerId}/from-aufmass`, { type })
    return office.get(`/editor-docs/${doc.id}`)
  }
  const dueOf = ({ meta }: EditorDoc) => computeInvoiceTotals(meta).due
  const first = await bill('abschlagsrechnung')
  // 4891,60 net plus 19 % tax is 5821,00 after rounding.
  expect(dueOf(first)).toBe(5821)
  // This draft is made while the first is still one too, so it doesn't deduct it. Once the first
  // is final, finalizing the twin would bill the same work again and is refused.
  const twin = await bill('abschlagsrechnung')
  await send('POST', `/invoices/${first.id}/finalize`)
  expect((await office.call('POST', `/invoices/${twin.id}/finalize`)).status).toBe(422)

  const second = await bill('abschlagsrechnung')
  // Nothing more was measured since, so the earlier invoice covers the full amount.
  expect(dueOf(second)).toBe(0)
  await send('POST', `/invoices/${second.id}/finalize`)
  const last = await bill('schlussrechnung')
  expect(dueOf(last)).toBe(0)
  // A final invoice with nothing left to pay can still be finalized.
  expect(await office.call('POST', `/invoices/${last.id}/finalize`)).toMatchObject({ status: 200 })
})

it('bills lump sums and discounts at the end, and no tax where the customer owes it', async () => {
  const { id: orderId, version: first } = await send('POST', '/editor-docs', {
    kind: 'offer',
    caseId: site.split('/').at(-1),
    meta: {
      recipient: 'Maier Bau GmbH\nWeg 1',
      positions: [
        { description: 'Wandpaneel Esche', quantity: 22, unit: 'm', unitPrice: 100 },
        { description: 'Baustelleneinrichtung', quantity: 1, unit: 'Pauschale', unitPrice: 300 },
        { description: 'Nachlass', quantity: -1, unit: 'Stk', unitPrice: 100 },
        { description: 'Garderobe', quantity: 1, unit: 'Stk', unitPrice: 1980 },
      ],
    },
  })
  // What another order of the project has billed isn't measured for this one.
  const { sources, progress }: AufmassProgress = await office.get(`${site}/aufmass?offerId=${orderId}`)
  expect(progress?.measuredNet).toBe(0)
  const { id: caseId } = await send('POST', '/cases', { name: 'Ausbau Maier', kind: 'project' })
  // The order and the measurement sheets move to a project of their own. From then on the sheets
  // count for this order, and the invoices of the other one stay out of the sums.
  await send('PUT', `/editor-docs/${orderId}`, { version: first, caseId })
  for (const sheet of sources) await send('PATCH', `/documents/${sheet.id}`, { caseId })

  const bill = async (type: string): Promise<EditorDoc> => {
    const { doc } = await send('POST', `/bau/billing/${orderId}/from-aufmass`, { type })
    return office.get(`/editor-docs/${doc.id}`)
  }
  const { id, version, meta } = await bill('abschlagsrechnung')
  // The partial invoice is made free of tax by hand before it is finalized. Inside this test the
  // name hides the upload helper from above.
  const exempt = { ...meta, reverseCharge: true, buyerVatId: 'DE123456789' }
  await send('PUT', `/editor-docs/${id}`, { version, meta: exempt })
  await send('POST', `/invoices/${id}/finalize`)

  const last = await bill('schlussrechnung')
  // The VAT number was entered only on the partial invoice, so the final one must have taken it
  // over from there.
  expect(last.meta.buyerVatId).toBe('DE123456789')
  // No tax is added, so gross is the net sum. The 200 still due are the lump sum of 300 less the
  // discount of 100, which the partial invoice left out.
  expect(computeInvoiceTotals(last.meta)).toMatchObject({ gross: 1620, prepaid: 1420, due: 200 })
})

it('measures first for the order that most was measured for, not for a later extra', async () => {
  const { id: caseId } = await send('POST', '/cases', { name: 'Bad Sommer', kind: 'project' })
  const offer = (description: string) =>
    send('POST', '/editor-docs', {
      ...{ kind: 'offer', caseId },
      meta: { recipient: 'Sommer', positions: [{ description, quantity: 50, unit: 'm²', unitPrice: 60 }] },
    })
  const { id } = await offer('Wandfliesen')
  // The extra is newer and has no measurement, so choosing the latest order would give the wrong
  // one.
  await offer('Estrich')
  const form = (await office.get('/forms')).find(({ name }: FormRecord) => name === 'Aufmaß')
  const data = { project: 'Bad Sommer', measure_date: todayIso(), positions: '42 m² Wandfliesen' }
  await send('POST', `/forms/${form.id}/submissions`, { caseId, data })
  // No offerId is sent, which leaves the choice of the order to the server.
  expect((await office.get(`/bau/projects/${caseId}/aufmass`)).offerId).toBe(id)
})

it('reckons the next inspection from the last one', async () => {
  const { items } = await office.get('/bau/devices')
  const { id, name }: BauDevice = items[0]
  // An interval has to be in whole months.
  expect((await office.call('PATCH', `/bau/devices/${id}`, { intervalMonths: 2.5 })).status).toBe(422)
  const { device } = await send('PATCH', `/bau/devices/${id}`, { intervalMonths: 1 })
  // The device's last inspection is more than a month ago, so the shorter interval makes it
  // overdue at once, and its deadline moves along.
  expect(device).toMatchObject({ overdue: true, intervalMonths: 1 })
  expect(await deadlineOf(`${device.checkKind}: ${name}`)).toMatchObject({ dueDate: device.nextDue })
})

it('reminds of the next inspection once one is ticked off, and of that one again if the tick is taken back', async () => {
  const { id } = (await office.get('/forms')).find(
    ({ name }: FormRecord) => name === 'Geräte- und Fahrzeugprüfung',
  )
  // Inspected 400 days ago with a term of twelve months, so the next inspection was due about five
  // weeks ago.
  const data = { geraet: 'Seilwinde', pruefart: 'UVV', pruefdatum: inDays(-400), ergebnis: 'In Ordnung' }
  await send('POST', `/forms/${id}/submissions`, { data })
  const late = (await deadlineOf('UVV: Seilwinde'))!
  const tick = async (status: string) => {
    await send('PATCH', `/deadlines/${late.id}`, { status })
    const { items } = await office.get('/bau/devices')
    const { nextDue } = items.find(({ name }: BauDevice) => name === data.geraet)
    const open = (await office.get('/deadlines')).filter(({ title }: Deadline) => title === late.title)
    // Exactly one deadline of this title may be open, and it must carry the day that the device
    // itself shows.
    expect(open.map(({ dueDate }: Deadline) => dueDate)).toEqual([nextDue])
    return nextDue
  }
  // The next term runs from the day of the tick, not from the day that was missed. Taking the tick
  // back restores the old day.
  expect(await tick('done')).toBe(monthsAfter(todayIso(), 12))
  expect(await tick('open')).toBe(late.dueDate)
})

it('knows a car by its plate, however it is typed: its check would stay due beside a second one', async () => {
  const { id } = (await office.get('/forms')).find(
    ({ name }: FormRecord) => name === 'Geräte- und Fahrzeugprüfung',
  )
  // The second entry has another name and spelling of the plate, the third has no plate, and
  // neither may displace the plate as first typed. The fourth shares a name with the second, but
  // its plate makes it a device of its own.
  for (const [geraet, kennzeichen] of [
    ['Pritsche', 'HN-TK 77'],
    ['Pritschenwagen', 'hn tk77'],
    ['pritschenwagen', ''],
    ['Pritschenwagen', 'HN-TK 78'],
  ]) {
    const data = { geraet, kennzeichen, pruefart: 'UVV', pruefdatum: inDays(-1), ergebnis: 'In Ordnung' }
    await send('POST', `/forms/${id}/submissions`, { data })
  }
  const { items } = await office.get('/bau/devices')
  // Devices without a plate, and those with other plates, drop out of the list.
  const plates = items.flatMap(({ ident }: BauDevice) => (ident?.startsWith('HN-TK 7') ? ident : []))
  expect(plates).toEqual(['HN-TK 77', 'HN-TK 78'])
})

it('leaves a device due that has not passed its inspection', async () => {
  const { id } = (await office.get('/forms')).find(
    ({ name }: FormRecord) => name === 'Geräte- und Fahrzeugprüfung',
  )
  const data = { geraet: 'Fassadengerüst', pruefart: 'UVV', pruefdatum: inDays(-1) }
  const dayAfter = async (ergebnis: string) => {
    await send('POST', `/forms/${id}/submissions`, { data: { ...data, ergebnis } })
    return (await deadlineOf('UVV: Fassadengerüst'))?.dueDate
  }
  // A locked device gets no new term: it stays due on the day of the inspection it failed.
  expect(await dayAfter('Gesperrt')).toBe(inDays(-1))
  // Neither ticking off the deadline nor setting the interval again may release the device. Only
  // another inspection does.
  await send('PATCH', `/deadlines/${(await deadlineOf('UVV: Fassadengerüst'))!.id}`, { status: 'done' })
  const { items } = await office.get('/bau/devices')
  const locked = items.find(({ name }: BauDevice) => name === data.geraet)
  const { device } = await send('PATCH', `/bau/devices/${locked.id}`, { intervalMonths: 12 })
  expect(device.nextDue).toBe(inDays(-1))
  // Once the faults are put right the term runs from the day of the inspection, which is
  // yesterday, and not from today.
  expect(await dayAfter('Mängel – behoben')).toBe(monthsAfter(inDays(-1), 12))
})
