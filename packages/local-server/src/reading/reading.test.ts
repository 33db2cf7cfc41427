/*
 * Uploads small generated PDFs, XML files and plain texts to a running test server and checks what
 * the reading makes of them: type, facts, title, deadlines, tasks, project and status. The reading
 * runs in the background, so a test uploads a file, polls until the document has left
 * `processing`, and only then looks at it. Later steps correct, confirm or reprocess the document
 * or give it a new version, and check which values survive that. One server serves the whole run,
 * so documents, folders and projects made by one test are still there for the next.
 */
import { PDFDocument, StandardFonts } from '@cantoo/pdf-lib'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let archive: Archive
// A bill goes into no project when two bear the name that it gives. As nothing is cleared between
// tests, a new test needs project names that no other one opens.
beforeAll(async () => {
  server = await startTestServer()
  archive = await archiveOf(server, 'owner')
})
afterAll(() => server.stop())

/**
 * A failing `expect` makes `waitFor` call again until its timeout, and the value of the first call
 * that passes is returned. After a reprocess or a new version this relies on the status being
 * `processing` by the time that request is answered; otherwise the former reading would be taken
 * for the new one.
 */
const whenRead = (id: string): Promise<DocumentDetail> =>
  vi.waitFor(async () => {
    const document = await archive.get(`/documents/${id}`)
    expect(document.status).not.toBe('processing')
    return document
  })

async function read(content: string | Uint8Array, fileName: string) {
  const form = new FormData()
  // The Blob is given no type, so the name and the bytes are what tells the server which kind of
  // file it has. A string is sent as UTF-8.
  form.append('file', new Blob([Buffer.from(content)]), fileName)
  return whenRead((await archive.call('POST', '/documents', form)).body.document.id)
}

/**
 * Puts each string on a line of its own, 20 points below the one before: the first at y 780, the
 * third at 740. The reader has only these positions to find lines by. After the 40th string, at y
 * 0, text would fall off the page.
 */
async function pdfOf(lines: string[], xml?: string) {
  const pdf = await PDFDocument.create()
  const page = pdf.addPage([595, 842])
  lines.forEach((text, at) => page.drawText(text, { x: 50, y: 780 - at * 20, size: 10 }))
  if (xml) await pdf.attach(new TextEncoder().encode(xml), 'factur-x.xml')
  return pdf.save()
}

/** `a/b` and `x` give `<a><b>x</b></a>`. */
const nest = (path: string, ...inner: string[]) =>
  path.split('/').reduceRight((text, name) => `<${name}>${text}</${name}>`, inner.join(''))

/**
 * Some tags have a prefix and others none, and both must be understood. The escaped ampersand, the
 * date without hyphens and the amount with a decimal point each have to be converted before they
 * match the expected title, day and sum.
 */
const CII = nest(
  'rsm:CrossIndustryInvoice',
  nest('rsm:ExchangedDocument', nest('ID', '0042'), nest('IssueDateTime/DateTimeString', '20260305')),
  nest(
    'SupplyChainTradeTransaction',
    nest('ApplicableHeaderTradeAgreement/SellerTradeParty/Name', 'Ott &amp; Söhne'),
    nest(
      'ApplicableHeaderTradeSettlement/SpecifiedTradeSettlementHeaderMonetarySummation/GrandTotalAmount',
      '1190.00',
    ),
  ),
)

/**
 * It has no payment terms, so a test that needs some adds them. `</CreditNote>` occurs once, which
 * lets tests insert elements by replacing it; the `$&` in their replacement puts the closing tag
 * back.
 */
const UBL = nest(
  'CreditNote',
  nest('cbc:ID', 'G-7'),
  nest('cbc:IssueDate', '2026-03-06'),
  nest('cbc:CreditNoteTypeCode', '381'),
  nest('AccountingSupplierParty/Party/PartyLegalEntity/RegistrationName', 'Glas Mayr'),
  nest('LegalMonetaryTotal/TaxInclusiveAmount', '96'),
)

it('asks for no money once a person has corrected a bill to an offer', async () => {
  const lines = ['Lackiererei Voss GmbH', 'Rechnung', 'Gesamtbetrag 119,00', 'Zahlbar bis 04.04.2026']
  const { id } = await read(await pdfOf(lines), 'voss.pdf')
  const paymentOf = async (docType: string) =>
    (await archive.call('PATCH', `/documents/${id}`, { docType })).body.deadlines.length
  // The elements are awaited in turn, so the document is an offer first and a bill again
  // afterwards. The 1 shows that the deadline comes back and wasn't lost for good.
  expect([await paymentOf('angebot'), await paymentOf('rechnung')]).toEqual([0, 1])
})

it('takes the facts of an embedded e-invoice, each at its place on the page', async () => {
  // Two lines are there to mislead: „11.190,00“ ends in the digits of the total, and „Gesamt 0,00“
  // has the word for it but another amount. Only the third line may be quoted for 1190. The seller
  // isn't printed at all, so that fact has no page and no box.
  const printed = ['Rechnung 0042 vom 05.03.2026', 'Tisch 11.190,00', 'Bruttosumme 1.190,00', 'Gesamt 0,00']
  const document = await read(await pdfOf(printed, CII), 'rechnung.pdf')
  expect(document).toMatchObject({
    status: 'filed',
    isEinvoice: true,
    title: 'Ott & Söhne 0042',
    documentDate: '2026-03-05',
    amountGross: 1190,
  })
  const fact = (key: string) => document.facts.find((one) => one.key === key)
  expect(fact('total_gross')).toMatchObject({ source: 'einvoice', page: 1, quote: 'Bruttosumme 1.190,00' })
  expect(fact('sender')).toMatchObject({ page: null, bbox: null })
})

it('reads an e-invoice that is XML alone, but none that declares entities', async () => {
  expect(await read(UBL, 'gutschrift.xml')).toMatchObject({
    status: 'filed',
    docType: 'gutschrift',
    amountGross: 96,
  })
  // Behind the declaration stands the very XML that was accepted above, so it is the declaration
  // alone that makes the difference.
  expect(await read(`<!DOCTYPE a [<!ENTITY b "c">]>${UBL}`, 'bombe.xml')).toMatchObject({ isEinvoice: false })
})

it('reads the page where the XML is a draft from before the standards', async () => {
  // The draft holds nothing but a number, so the day and the sum expected below can only come from
  // the printed page.
  const draft = nest('rsm:Invoice', nest('rsm:HeaderExchangedDocument/ID', '0042'))
  const document = await read(await pdfOf(['Rechnung 0042 vom 05.03.2026', 'Summe 12,00'], draft), 'alt.pdf')
  expect(document).toMatchObject({ isEinvoice: false, documentDate: '2026-03-05', amountGross: 12 })
})

it('tells what an XML invoice bills, until when its Skonto holds, and when it is due', async () => {
  const line = nest(
    'CreditNoteLine',
    nest('CreditedQuantity', '2.5'),
    nest('LineExtensionAmount', '80'),
    nest('Item/Name', 'Floatglas'),
  )
  // Both terms count from the issue date in the XML, 6 March: 30 days lead to 5 April for the
  // discount, 40 days to 15 April for the whole sum.
  const terms = nest('PaymentTerms/Note', '#SKONTO#TAGE=30#PROZENT=2.50#\n40 Tage netto')
  const { facts } = await read(UBL.replace('</CreditNote>', `${terms}${line}$&`), 'glas.xml')
  // Amounts and percentages are compared as numbers, everything else as the text that is shown,
  // hence the German form of the dates. The `\s` before the euro sign also accepts a no-break
  // space.
  expect(Object.fromEntries(facts.map((fact) => [fact.key, fact.valueNum ?? fact.valueText]))).toMatchObject({
    positions: expect.stringMatching(/^2,5 × Floatglas: 80,00\s€$/),
    skonto_percent: 2.5,
    skonto_date: '05.04.2026',
    due_date: '15.04.2026',
  })
  expect(facts.find(({ key }) => key === 'due_date')?.quote).toContain('40 Tage netto')
})

it('reads a word as one that is printed in pieces, and no number into what it touches', async () => {
  const pdf = await PDFDocument.create()
  const fonts = [
    await pdf.embedFont(StandardFonts.Helvetica),
    await pdf.embedFont(StandardFonts.HelveticaBold),
  ]
  const page = pdf.addPage([595, 842])
  // Each piece starts exactly where the one before ends, and the font changes from piece to piece.
  // No gap or space is left to go by, except for those within the strings.
  const print = (y: number, ...pieces: string[]) =>
    pieces.reduce((x, text, at) => {
      const font = fonts[at % 2]!
      page.drawText(text, { x, y, size: 10, font })
      return x + font.widthOfTextAtSize(text, 10)
    }, 50)
  print(780, 'Bausto', 'ff', 'e Ried', ' GmbH')
  print(760, 'Rechnung Nr. 81 vom 05.03.2026')
  // The label and the amount touch without a space, and yet 12 must come out as the sum. The
  // pieces of the sender's name above, set in the same way, must become one word.
  print(740, 'Gesamtbetrag', '12,00')
  const { title, amountGross } = await read(await pdf.save(), 'ligatur.pdf')
  expect([title, amountGross]).toEqual(['Baustoffe Ried GmbH 81', 12])
})

it('has a guess checked, and keeps what was confirmed when it reads the paper again', async () => {
  const lines = ['Ott GmbH', 'Rechnung Nr. 77 vom Montag', 'Datum: 05.03.2026', 'Gesamtbetrag 12,00']
  const { id, status, title } = await read(await pdfOf(lines), 'scan.pdf')
  expect([status, title]).toEqual(['needs_review', 'Ott GmbH 77'])

  const confirmed = (await archive.call('POST', `/documents/${id}/confirm`, {})).body
  await archive.call('POST', `/documents/${id}/reprocess`, {})
  // An array in `toMatchObject` has to agree in length and order, so the second reading may
  // neither add, drop nor reorder a fact that was confirmed.
  expect(await whenRead(id)).toMatchObject({ status: 'filed', facts: confirmed.facts })
})

it('asks only for what is still missing once a value has been typed in', async () => {
  // Number and day are on the paper, sender and total are not. Each value typed in below takes one
  // name off the list, and once nothing is missing the question turns into one for confirmation.
  const { id } = await read(await pdfOf(['Rechnung Nr. 79', 'Datum: 05.03.2026']), 'kopf.pdf')
  await archive.move([id], 'Rechnungen')
  const question = async () => (await archive.get(`/documents/${id}`)).tasks[0].detail
  expect(await question()).toBe('Es fehlt: Lieferant, Brutto')
  const type = (fields: object) => archive.call('PATCH', `/documents/${id}/fields`, fields)
  await type({ sender: 'Ott GmbH' })
  expect(await question()).toBe('Es fehlt: Brutto')
  await type({ amount: 12 })
  expect(await question()).toBe('Ich habe die Angaben im Text gefunden. Stimmen sie?')
})

it('keeps neither a total that is only a position in the new version, nor a deadline that it does not name', async () => {
  // The 12,00 of the table is in both versions. The confirmed total can therefore still be found
  // in the second text, but only as a position; the total there is 12 + 30 = 42.
  const head = ['Ott GmbH', 'Rechnung Nr. 78', 'Datum: 05.03.2026', 'Tisch 12,00']
  const first = await pdfOf([...head, 'Gesamtbetrag 12,00', 'Zahlbar bis 04.04.2026'])
  const { id, deadlines } = await read(first, 'erste.pdf')
  expect(deadlines).toMatchObject([{ dueDate: '2026-04-04', amount: 12 }])
  await archive.call('POST', `/documents/${id}/confirm`, {})

  const form = new FormData()
  const longer = await pdfOf([...head, 'Stuhl 30,00', 'Gesamtbetrag 42,00'])
  form.append('file', new Blob([Buffer.from(longer)]), 'zweite.pdf')
  await archive.call('POST', `/documents/${id}/versions`, form)
  // The confirmation was for the first version, so the new sum has to be checked again. The second
  // paper names no day for payment, and the deadline of the first goes with it.
  expect(await whenRead(id)).toMatchObject({ status: 'needs_review', amountGross: 42, deadlines: [] })
})

it('takes day and sum of a corrected bill from it, also where it names those of the former', async () => {
  const paper = (day: string, total: string, ...more: string[]) =>
    pdfOf(['Ott GmbH', 'Rechnung Nr. 80', `Datum: ${day}`, ...more, `Gesamtbetrag ${total}`])
  const { id } = await read(await paper('05.03.2026', '12,00'), 'erste.pdf')
  await archive.call('POST', `/documents/${id}/confirm`, {})

  const form = new FormData()
  // The added line repeats the former day and sum, and it stands above the new total. That a
  // confirmed value still occurs somewhere in the text is thus no reason to keep it.
  const corrected = await paper('09.03.2026', '10,00', 'Ersetzt die Rechnung vom 05.03.2026 über 12,00')
  form.append('file', new Blob([Buffer.from(corrected)]), 'zweite.pdf')
  await archive.call('POST', `/documents/${id}/versions`, form)
  expect(await whenRead(id)).toMatchObject({ documentDate: '2026-03-09', amountGross: 10 })
})

it('asks for the rest of a paid bill whose corrected version bills more, until one bills no more than that', async () => {
  const paper = (total: string) =>
    pdfOf(['Ott GmbH', 'Rechnung Nr. 78', 'Zahlbar bis 11.01.2027', `Gesamtbetrag ${total}`])
  const { id } = await read(await paper('100,00'), 'erste.pdf')
  await archive.call('PATCH', `/documents/${id}/fields`, { paid: true })
  // Every call adds a version to the same document, so the calls below build on one another and
  // their order matters.
  const correct = async (total: string) => {
    const form = new FormData()
    form.append('file', new Blob([Buffer.from(await paper(total))]), 'neu.pdf')
    await archive.call('POST', `/documents/${id}/versions`, form)
    const { tags, deadlines } = await whenRead(id)
    return [tags, deadlines[0]?.status]
  }
  expect(await correct('90,00')).toEqual([['bezahlt'], 'done'])
  await archive.call('POST', `/documents/${id}/versions/1/restore`, {}) // the second was the wrong file
  expect(await whenRead(id)).toMatchObject({ tags: ['bezahlt'], deadlines: [{ status: 'done' }] })
  expect(await correct('90,00')).toEqual([['bezahlt'], 'done'])
  // What was paid is the 100 of the first version, not the 90 of the latest one: 120 − 100 leaves
  // 20 open, where counting from the latest would give 30.
  expect(await correct('120,00')).toEqual([[], 'open'])
  expect((await whenRead(id)).deadlines).toMatchObject([{ amount: 20 }]) // 100 were paid
  expect(await correct('90,00')).toEqual([['bezahlt'], 'done'])
})

it('asks whether a corrected sum still holds when a new version bills another', async () => {
  const paper = (total: string) => pdfOf(['Ott GmbH', 'Rechnung Nr. 79', 'Datum: 05.03.2026', total])
  const { id, facts } = await read(await paper('Gesamtbetrag 12,00'), 'erste.pdf')
  const total = facts.find(({ key }) => key === 'total_gross')!
  await archive.call('PATCH', `/facts/${total.id}`, { valueText: '10,00' })
  await archive.call('POST', `/documents/${id}/confirm`, {})
  // The same file is read again and still says 12,00. The corrected 10 must outlast that, as the
  // paper has nothing new to say.
  await archive.call('POST', `/documents/${id}/reprocess`, {})
  expect(await whenRead(id)).toMatchObject({ status: 'filed', amountGross: 10 })

  const form = new FormData()
  form.append('file', new Blob([Buffer.from(await paper('Gesamtbetrag 42,00'))]), 'zweite.pdf')
  await archive.call('POST', `/documents/${id}/versions`, form)
  const { status, facts: now } = await whenRead(id)
  // The fact is looked up by its id: it is the corrected one itself that goes back to being a
  // proposal, not a second one beside it.
  expect([status, now.find((fact) => fact.id === total.id)?.status]).toEqual(['needs_review', 'proposed'])
})

it('passes over the files that an e-invoice carries, and parses no other text of that length', async () => {
  // Both files are equally long but for the tag name, so what decides is which element holds the
  // four million characters.
  const carrying = (tag: string) => UBL.replace('</CreditNote>', `${nest(tag, 'A'.repeat(4_000_000))}$&`)
  expect(await read(carrying('cbc:EmbeddedDocumentBinaryObject'), 'a.xml')).toMatchObject({ amountGross: 96 })
  expect(await read(carrying('cbc:Note'), 'b.xml')).toMatchObject({ isEinvoice: false })
})

it('keeps what stands between angle brackets in a plain text', async () => {
  // Taken for markup, everything from the first „<“ to the next „>“ would vanish, the 80 and the
  // word for the height with it.
  const note = 'Breite < 80, Höhe > 200, fragen: <ott@beispiel.example>'
  expect((await read(note, 'notiz.txt')).textPreview).toBe(note)
})

it('is not held up by a text of open brackets, and says that a damaged file is damaged', async () => {
  // `whenRead` gives up after a while, so a search that starts anew at every bracket and runs to
  // the end of the text would fail here. The second file has the first bytes of a PDF and nothing
  // that can be read as one.
  const [brackets, damaged] = await Promise.all([
    read('<'.repeat(900_000), 'a.txt'),
    read('%PDF-1.4 …', 'b.pdf'),
  ])
  expect([brackets.status, damaged.status]).toEqual(['needs_review', 'error'])
})

it('takes a bill into the project that it names, unless one was chosen or two are called so, and out again', async () => {
  const open = async (name: string) => (await archive.call('POST', '/cases', { name })).body.id
  const [kitchen, stairs] = [await open('Küche Lehmann'), await open('Treppe Wolf')]
  await open('Bad Kern')
  await open('Bad Kern')
  // Uploads by itself instead of through `read`, because the chosen project has to travel in the
  // same form as the file.
  const billFor = async (line: string, caseId?: string) => {
    const form = new FormData()
    const bill = await pdfOf(['Ott GmbH', 'Rechnung Nr. 91', 'Datum: 05.03.2026', line, 'Gesamtbetrag 12,00'])
    form.append('file', new Blob([Buffer.from(bill)]), 'scan.pdf')
    if (caseId) form.append('caseId', caseId)
    const { id } = (await archive.call('POST', '/documents', form)).body.document
    return whenRead(id)
  }
  const { id, case: project } = await billFor('Bauvorhaben: Küche Lehmann')
  expect(project?.id).toBe(kitchen)
  expect((await billFor('Kommission: Treppe Wolf')).case?.id).toBe(stairs)
  expect((await billFor('BV: Küche Lehmann', stairs)).case?.id).toBe(stairs)
  expect((await billFor('BV: Bad Kern')).case).toBeNull()
  await open('Lang')
  // A project name that is only the beginning of what the bill names is no match here. In the next
  // case a place after the comma does no harm, and the shortened word for street counts as the
  // full one.
  expect((await billFor('BV: Lang, Petra')).case).toBeNull()
  const house = await open('Gartenstraße 12')
  expect((await billFor('Objekt: Gartenstr. 12, 71634 Ludwigsburg')).case?.id).toBe(house)

  await archive.call('PATCH', `/documents/${id}/fields`, { project: null })
  const { case: none, facts } = await whenRead(id)
  // The fact stays on the document as rejected and isn't deleted, so what the paper says remains
  // visible beside the decision against it.
  expect([none, facts.find(({ key }) => key === 'project')?.status]).toEqual([null, 'rejected'])
})

it('keeps an offer from the customer who looks on in the project that it names', async () => {
  const guest = await archiveOf(server, 'guest')
  const { body: project } = await archive.call('POST', '/cases', { name: 'Umbau Arlt' })
  const people = [(await guest.get('/auth/me')).user.id]
  const { id } = await archive.folder('Umbau Arlt')
  // The rights are set before the upload, so the guest can already look into the folder when the
  // offer arrives. The offer must go into the project all the same and yet stay hidden from the
  // guest.
  await archive.call('PUT', `/folders/${id}/rights`, { mode: 'people', people })
  const offer = await archive.upload('Kunz GmbH\nAngebot Nr. 12\nDatum: 05.03.2026\nBV: Umbau Arlt')
  expect(offer.case?.id).toBe(project.id)
  expect((await guest.call('GET', `/documents/${offer.id}`)).status).toBe(404)
})

it('asks whoever has handed a paper in nothing that only the office can answer', async () => {
  const member = await archiveOf(server, 'member')
  const { id: folderId } = await archive.folder('Rechnungen')
  await archive.call('PUT', `/folders/${folderId}/rights`, { mode: 'admins' })
  const { id, status } = await member.upload(
    'Sanitätshaus Moser GmbH\nRechnung Nr. 88123\nDatum: 12.01.2026\nGesamtbetrag: 59,50 €',
  )
  // The folder is opened again before the assertion, so a failing one doesn't leave it closed to
  // the test that follows. The first status is the one given to the member at the upload, the
  // second is what the owner sees of the same document.
  await archive.call('PUT', `/folders/${folderId}/rights`, { mode: 'company' })
  expect([status, (await archive.get(`/documents/${id}`)).status]).toEqual(['filed', 'needs_review'])
})

it('is called by what was corrected and by its new version, until somebody names it', async () => {
  const bill = (sender: string, number: string) =>
    pdfOf([
      sender,
      `Rechnung Nr. ${number}`,
      'Datum: 05.03.2026',
      'Gesamtbetrag 12,00',
      'Zahlbar bis 04.04.2026',
    ])
  const { id } = await read(await bill('Schrauben Maier GmbH', 'SM-1'), 'stapel.pdf')
  const names = async () => {
    const { title, deadlines, tasks } = await whenRead(id)
    return [title, deadlines[0]?.title, tasks[0]?.title]
  }
  // Title, deadline and task carry the name separately, so all three are compared after every
  // step; one that was left behind would show.
  const called = (title: string) => [title, `Bezahlen: ${title}`, `${title} prüfen`]

  const form = new FormData()
  form.append('file', new Blob([Buffer.from(await bill('Elektro Kunz GmbH', 'EK-77'))]), 'kunz.pdf')
  await archive.call('POST', `/documents/${id}/versions`, form)
  expect(await names()).toEqual(called('Elektro Kunz GmbH EK-77'))
  const correct = (sender: string) => archive.call('PATCH', `/documents/${id}/fields`, { sender })
  await correct('Elektro Kunze GmbH')
  expect(await names()).toEqual(called('Elektro Kunze GmbH EK-77'))
  await archive.call('PATCH', `/documents/${id}`, { title: 'Lampen' })
  // The sender changes once more, but the title is now one that somebody has given. It must stay,
  // and the deadline and the task follow it rather than the sender.
  await correct('Elektro Kunz GmbH')
  expect(await names()).toEqual(called('Lampen'))
})
