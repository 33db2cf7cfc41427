/*
 * Runs versions, checkouts, approvals, page edits, stamps and splits through the HTTP interface of
 * one test server. Owner, member and admin each act through their own `Archive`, so a test can
 * change something as one person and look at it as another. Uploads are read in the background,
 * which is why `whenRead` stands between a change and most checks that depend on the text. The
 * server and its data are shared by the whole file, so each test works on documents it uploads
 * itself and filters the common lists for them.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import type { MatchSuggestion } from '@vandrel/shared/wire/bank'
import type { Deadline } from '@vandrel/shared/wire/tasks'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'
import type { DocumentReview } from '@vandrel/shared/wire/people'
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import type { Task } from '@vandrel/shared/wire/tasks'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { samplePdf } from '../testing/sampleFiles'
import { startTestServer, type TestServer } from '../testing/startTestServer'

// Far above Vitest's default of five seconds, since the tests wait for files to be read.
vi.setConfig({ testTimeout: 60_000 })

let server: TestServer
let owner: Archive
let member: Archive
let admin: Archive

beforeAll(async () => {
  server = await startTestServer()
  owner = await archiveOf(server, 'owner')
  member = await archiveOf(server, 'member')
  admin = await archiveOf(server, 'admin')
})
afterAll(() => server.stop())

/**
 * One page per string. The name matters: the title of a split part is later expected to begin with
 * "stapel".
 */
const pdfFile = (...pages: string[]) => new File([new Uint8Array(samplePdf(...pages))], 'stapel.pdf')

/**
 * Wraps the content in a new file, so the name of a `File` passed in is lost. A PDF therefore
 * needs its `fileName` given, or it would be sent as neu.txt.
 */
function sendVersion(person: Archive, id: string, content: string | File, fileName = 'neu.txt') {
  const form = new FormData()
  form.append('file', new File([content], fileName))
  return person.call('POST', `/documents/${id}/versions`, form)
}

it('compares an earlier version with the current one, and brings it back without losing any', async () => {
  const { id, sha256 } = await owner.upload('Miete\n800 Euro\nKaution\nEnde')
  await sendVersion(owner, id, 'Miete\n850 Euro\nKaution\nEnde\nNachtrag')
  await owner.whenRead(id)
  // The lines are taken out so that the numbers can be compared exactly.
  const { lines, ...comparison } = await owner.get(`/documents/${id}/versions/1/compare`)
  expect(comparison).toEqual({ from: 1, to: 2, comparable: true, added: 2, removed: 1 })
  // "800 Euro" gives way to "850 Euro": skipping either leaves two common lines, and on a tie
  // `diffLines` takes the old line away first. "Nachtrag" is the last add.
  expect(lines.map(({ op }: { op: string }) => op).join(' ')).toBe('same del add same same add')

  const restored = await owner.call('POST', `/documents/${id}/versions/1/restore`, {})
  // Newest first: the restored file is version 3, then comes the wrong one as version 2, then the
  // first upload.
  expect(restored.body).toMatchObject({ current: 3, items: [{ current: true }, { fileName: 'neu.txt' }, {}] })
  // The same hash shows that the very bytes of the first upload are back.
  expect((await owner.whenRead(id)).sha256).toBe(sha256)
})

it('takes a wrong file back together with the day that it alone had named', async () => {
  const { id } = await owner.upload('Amtsgericht Köln\nSehr geehrte Damen und Herren,\nanbei das Urteil.')
  // Waits for the reading on each call, otherwise the days of the former file could still be
  // there.
  const deadlines = async () => (await owner.whenRead(id)).deadlines.map(({ dueDate }) => dueDate)
  await sendVersion(owner, id, 'Sehr geehrte Damen und Herren,\nStellungnahme bis zum 15.01.2031.')
  expect(await deadlines()).toEqual(['2031-01-15'])
  await owner.call('POST', `/documents/${id}/versions/1/restore`, {})
  // Version 1 names no day, so the deadline must go with the file that brought it.
  expect(await deadlines()).toEqual([])
})

it('lets nobody approve a version that they have not seen, and says which one was approved', async () => {
  const bill = (sum: string) =>
    `Lackwerk Süd GmbH\nRechnung Nr. 77120\nDatum: 01.03.2026\nGesamtbetrag: ${sum} €`
  const { id } = await owner.upload(bill('689,49'))
  await owner.move([id], 'Verträge')
  await owner.call('POST', `/documents/${id}/request-approval`, {})
  // Seen by the member, who did not ask for the approval. It is looked up afresh each time because
  // a new version gives the request another id.
  const asked = async () =>
    (await member.get('/tasks')).find((one: Task) => one.kind === 'approve' && one.document?.id === id)
  const approve = async (taskId: string) =>
    (await member.call('POST', `/tasks/${taskId}/action`, { actionId: 'approve' })).status
  // Kept from before the new version, to try approving with it afterwards.
  const former = await asked()
  // The admin sends it, so the owner's lack of a notification below can't be put down to having
  // sent the file.
  await sendVersion(admin, id, bill('6.894,86'))
  await owner.whenRead(id)
  // Looks at all of the person's notifications, not just those on this document, so a request
  // renewed in an earlier test would count as well.
  const told = async (person: Archive) =>
    (await person.get('/notifications')).items.some(({ title }: NotificationItem) =>
      title.startsWith('Neue Version'),
    )
  expect([await told(member), await told(owner)]).toEqual([true, false]) // it was the owner who asked
  // `askAnew` has dismissed this request, so the approval is turned down.
  expect(await approve(former.id)).toBe(409)
  // The anchors make sure that the sum is the new one and that "neue Version" stands there once.
  // `\s` also matches a no-break space before the euro sign.
  expect((await asked()).detail).toMatch(/^6\.894,86\s€ · neue Version$/)
  expect(await approve((await asked()).id)).toBe(200)

  const names = async () =>
    (await owner.get(`/documents/${id}/reviews`)).items.map((one: DocumentReview) => one.targetName)
  // While the approved version is the current one, the name needs no version number.
  expect((await names())[0]).toBe('Alle, die freigeben dürfen')
  await sendVersion(owner, id, bill('700,00'))
  await owner.whenRead(id)
  // Version 3 has arrived with 700,00, so the approval must now say that it was given to version 2
  // and its sum.
  expect((await names())[0]).toBe('Alle, die freigeben dürfen (Version 2 über 6.894,86)')
})

it('asks anew when pages are taken out of a paper, not when they are only turned', async () => {
  const { id } = await owner.upload(pdfFile('Angebot', 'Bedingungen'))
  await owner.call('POST', `/documents/${id}/request-approval`, {})
  const asked = async () =>
    (await member.get('/tasks')).find((one: Task) => one.kind === 'approve' && one.document?.id === id)
  const { id: former } = await asked()
  // Tells whether the waiting request is still the one from before the edit.
  const edit = async (order: number[], ops: object[] = []) => {
    await owner.call('POST', `/documents/${id}/pages`, { order, ops })
    await owner.whenRead(id)
    return (await asked()).id === former
  }
  // Both pages stay in their order and one is turned, so the request survives.
  expect(await edit([1, 2], [{ op: 'rotate', page: 1, degrees: 90 }])).toBe(true)
  // Leaving out page 2 changes what would be approved, so another request must wait.
  expect(await edit([1])).toBe(false)
})

it('does not call a version that could not be read the same as the former', async () => {
  const { id } = await owner.upload('Miete 900 Euro')
  // Starts like a PDF but has no content that could be read, and its name ends in .pdf.
  await sendVersion(owner, id, '%PDF-1.4 kaputt', 'neu.pdf')
  expect((await owner.whenRead(id)).status).toBe('error')
  // The status is no longer "processing", so the comparison gets as far as finding no lines in
  // version 2.
  expect(await owner.get(`/documents/${id}/versions/1/compare`)).toMatchObject({
    comparable: false,
    reason: 'In Version 2 konnte ich keinen Text lesen.',
  })
})

it('lets nobody else change a file that is checked out, until its new version is there', async () => {
  const { id } = await member.upload(pdfFile('Plan', 'Skizze'))
  await member.move([id], 'Verträge')
  // The owner holds the member's document, so even the person who uploaded it is shut out.
  await owner.call('POST', `/documents/${id}/checkout`, { note: 'Maße' })

  expect((await member.get(`/documents/${id}/versions`)).locked).toContain('Miriam Kessler')
  // The calls run one after another, as each is awaited in turn. The last shows that a member
  // can't end someone else's checkout, which `checkin` grants to admins.
  const tries = [
    await sendVersion(member, id, 'meins'),
    await member.call('POST', `/documents/${id}/pages`, { order: [2, 1] }),
    await member.call('POST', `/documents/${id}/split`, { startsAt: [2], confirm: true }),
    await member.call('POST', `/documents/${id}/checkout`, {}),
    await member.call('POST', `/documents/${id}/checkin`, {}),
  ]
  expect(tries.map(({ body }) => body.error.code)).toEqual(Array(5).fill('checked_out'))

  // No check-in is called: the holder's upload itself ends the checkout.
  await sendVersion(owner, id, 'fertig')
  expect(await member.get(`/documents/${id}/checkout`)).toEqual({ checkout: null })
})

it('takes stamps along with their pages, and files the parts of a stack where it lay', async () => {
  const { id } = await owner.upload(pdfFile('Lohnabrechnung Januar', 'Lohn Februar'))
  await owner.move([id], 'Personal')
  await owner.call('POST', `/documents/${id}/stamps`, { kind: 'paid' })
  await owner.call('POST', `/documents/${id}/pages`, { order: [2, 1], ops: [] })
  await owner.whenRead(id)
  // The stamp was set on the first page, which the new order puts second.
  expect((await owner.get(`/documents/${id}/stamps`)).items).toMatchObject([{ label: 'Bezahlt', page: 2 }])

  await owner.call('PUT', `/documents/${id}/received`, { date: '2025-01-05' })
  await owner.call('POST', '/documents/tags', { documentIds: [id], add: ['Lohn 2026', 'bezahlt'] })
  // A function, because the same request is sent twice; the second must return the first one's
  // parts instead of splitting again.
  const split = () => owner.call('POST', `/documents/${id}/split`, { startsAt: [2], confirm: true })
  const { body } = await split()
  expect((await split()).body).toEqual(body) // after a lost answer
  // After the swap the first part is the February page, without the stamp. The January page with
  // the stamp is the second part.
  const part = await owner.whenRead(body.documentIds[0])
  // "bezahlt" was also added by hand to the stack, yet the part without the stamp must not get it.
  expect(part).toMatchObject({ receivedAt: expect.stringMatching(/^2025-01-05/), tags: ['Lohn 2026'] })
  const stampsOfParts = body.documentIds.map((one: string) => owner.get(`/documents/${one}/stamps`))
  // The stamp was on page 2 of the stack and is on page 1 of its part.
  expect(await Promise.all(stampsOfParts)).toMatchObject([{ items: [] }, { items: [{ page: 1 }] }])
  expect((await owner.whenRead(body.documentIds[1])).tags).toEqual(['Lohn 2026', 'bezahlt']) // as its stamp says
  expect(part.dataClass).toBe('personnel') // although its own page doesn't say so
  expect(part).toMatchObject({ textPreview: 'Lohn Februar', folder: { name: 'Personal' } })
  // The part inherits the protection of the stack, so the member is told that it doesn't exist.
  expect((await member.call('GET', `/documents/${part.id}`)).status).toBe(404)
})

it('brings a stamp back with its page when an earlier version returns, also from a page that was deleted', async () => {
  const { id } = await owner.upload(pdfFile('Anlage K1', 'Anlage K2', 'Anlage K3'))
  const { body: stamp } = await owner.call('POST', `/documents/${id}/stamps`, { kind: 'checked' })
  // Makes a change that yields a new version, waits for it and gives the page on which the only
  // stamp then is.
  const pageAfter = async (path: string, body: object) => {
    await owner.call('POST', `/documents/${id}/${path}`, body)
    await owner.whenRead(id)
    return (await owner.get(`/documents/${id}/stamps`)).items[0].page
  }
  // K1, which carries the stamp, moves to page 2. Restoring version 1 puts it first again, and
  // restoring version 2 second.
  expect(await pageAfter('pages', { order: [2, 1, 3], ops: [] })).toBe(2)
  expect(await pageAfter('versions/1/restore', {})).toBe(1)
  expect(await pageAfter('versions/2/restore', {})).toBe(2)
  const place = { x: 0.1, y: 0.1, page: 3 }
  const moved = await owner.call('PATCH', `/documents/${id}/stamps/${stamp.id}`, place)
  expect(moved.body).toMatchObject(place)
  // The stamp is now on K3, which this order leaves out, so it is shown on page 2, the last one
  // left. Restoring version 1 brings K3 back, and the stamp to page 3.
  expect(await pageAfter('pages', { order: [2, 1], ops: [] })).toBe(2)
  expect(await pageAfter('versions/1/restore', {})).toBe(3)

  // A newer file may have pages that the stamp's former numbers would be taken for.
  await pageAfter('pages', { order: [2, 3], ops: [] })
  await sendVersion(owner, id, pdfFile('Neu 1', 'Neu 2', 'Neu 3'), 'neu.pdf')
  await owner.whenRead(id)
  // Page 3 means the third page of the new file, although K3 lay on page 2 in the file before it.
  expect((await owner.call('PATCH', `/documents/${id}/stamps/${stamp.id}`, place)).body).toMatchObject(place)

  // Or fewer.
  await pageAfter('pages', { order: [3, 2, 1], ops: [] })
  await owner.call('PATCH', `/documents/${id}/stamps/${stamp.id}`, place)
  await sendVersion(owner, id, pdfFile('Nur eine'), 'kurz.pdf')
  await owner.whenRead(id)
  // The stamp was on page 3 and the new file has one page, so it moves there.
  expect((await owner.get(`/documents/${id}/stamps`)).items[0].page).toBe(1)
})

it('files and names each part by its own page when nobody chose a place for the stack', async () => {
  const { id } = await owner.upload(
    pdfFile(
      'Rechnung\nBeschläge Huber GmbH\nRechnungsnummer: BH-551\nGesamtbetrag: 119,00 €',
      'Entgeltabrechnung Dezember 2026\nJonas Brand\nBruttolohn 3.400,00 €',
      'Notiz',
    ),
  )
  // Nobody moves this stack, so its folder comes from its content alone, unlike in the test before
  // last.
  expect((await owner.whenRead(id)).folder?.name).toBe('Rechnungen')
  const { body } = await owner.call('POST', `/documents/${id}/split`, { startsAt: [2, 3], confirm: true })
  const parts: DocumentDetail[] = await Promise.all(body.documentIds.map(owner.whenRead))
  // The payroll page goes to its own folder. "Notiz" says nothing about where it belongs and ends
  // up in the folder of the stack.
  expect(parts.map(({ folder }) => folder?.name)).toEqual(['Rechnungen', 'Personal', 'Rechnungen'])
  // With nothing on the page to name it by, the title is made of the stack's file name and the
  // number of the part.
  expect(parts[2]!.title).toBe('stapel (Teil 3)')
  expect((await member.call('GET', `/documents/${parts[1]!.id}`)).status).toBe(404)
})

it('asks only for the money of its parts once a stack is split, also where it is kept, and frees what had paid it', async () => {
  // The bills differ only in their number, so the number must decide which of them the payment of
  // 119,00 belongs to.
  const bill = (number: string) =>
    `Rechnung\nMalerbedarf Kranz GmbH\nRechnungsnummer: ${number}\nZahlbar bis: 28.12.2026\nGesamtbetrag: 119,00 €`
  const { id } = await owner.upload(pdfFile(bill('MK-1'), bill('MK-2')))
  await owner.whenRead(id)
  await owner.call('POST', '/bank/import', {
    fileName: 'a.csv',
    contentBase64: Buffer.from('Tag;Text;Euro\n28.12.2026;Rechnung MK-1;-119,00').toString('base64'),
    mapping: { Tag: 'bookingDate', Text: 'purpose', Euro: 'amount' },
  })
  // Undefined when no payment is suggested for MK-1. Asked anew after the split, as the id is then
  // another.
  const matchId = async () =>
    (await owner.get('/bank')).suggestions.find((one: MatchSuggestion) => one.invoiceNumber === 'MK-1')?.id
  await owner.call('POST', '/bank/matches/confirm', { ids: [await matchId()] })
  // Confirming the match marks the whole stack as paid, though the payment covers just one of its
  // two bills.
  expect((await owner.get(`/documents/${id}`)).tags).toContain('bezahlt')

  const split = { startsAt: [2], keepOriginal: true, confirm: true }
  const { body } = await owner.call('POST', `/documents/${id}/split`, split)
  await Promise.all(body.documentIds.map(owner.whenRead))
  expect((await owner.call('POST', `/documents/${id}/split`, split)).body).toEqual(body) // after a lost answer
  // The title filter keeps out deadlines that other tests have left on the shared server.
  const asking = (await owner.get('/deadlines'))
    .filter(({ title }: Deadline) => title.includes('Kranz'))
    .map(({ document }: Deadline) => document?.id)
  // Exactly the two parts may ask for money; the kept stack must not ask for the same sums a
  // second time. Both sides are sorted because the order doesn't matter.
  expect(asking.toSorted()).toEqual(body.documentIds.toSorted())
  // The payment is free again and now suggested for the first part, which holds MK-1.
  expect(await matchId()).toContain(body.documentIds[0])
  expect((await owner.get(`/documents/${id}`)).tags).not.toContain('bezahlt')
})

it('leaves the corrected day of a deadline, and whoever has it, with a stack that is kept', async () => {
  const notice = 'Finanzamt Waiblingen\nBescheid vom 05.01.2031\nEinspruch bis 05.02.2031'
  const { id } = await owner.upload(pdfFile(notice, 'Anderer Brief'))
  const { facts, deadlines } = await owner.whenRead(id)
  const { id: factId } = facts.find(({ key }) => key === 'objection_deadline')!
  // Moves the day from 5 to 3 February by hand; the text of the page still says the 5th.
  await owner.call('PATCH', `/facts/${factId}`, { valueText: '03.02.2031' })
  // The id of the member, who is to take charge of the deadline.
  const { id: ownerId } = (await member.get('/auth/me')).user
  await owner.call('PUT', `/deadlines/${deadlines[0]!.id}/owner`, { ownerId })
  await owner.call('POST', `/documents/${id}/split`, { startsAt: [2], keepOriginal: true, confirm: true })
  const kept: DocumentDetail = await owner.get(`/documents/${id}`)
  expect(kept.facts).toMatchObject([{ key: 'objection_deadline', valueText: '03.02.2031' }])
  // The deadline follows the corrected fact, and neither the correction nor the person in charge
  // is lost by splitting.
  expect(kept.deadlines).toMatchObject([{ dueDate: '2031-02-03', status: 'open', owner: { id: ownerId } }])
})

it('sets one stamp below the other, on a landscape page too', async () => {
  // Wider than high, so that mixing up width and height in placing stamps would show.
  const pdf = await PDFDocument.create()
  pdf.addPage([842, 595])
  const { id } = await owner.upload(new File([new Uint8Array(await pdf.save())], 'quer.pdf'))
  await owner.whenRead(id)
  const topOf = async (kind: string) => (await owner.call('POST', `/documents/${id}/stamps`, { kind })).body.y
  // Awaited in turn, so the first stamp is already there when the second looks for its place.
  const [first, second] = [await topOf('received'), await topOf('checked')]
  // `y` is a fraction of the page's height, so it is multiplied by 595. The gap must exceed 84.2
  // points, about 0.142 of the height; a tenth of the height would be too little.
  expect((second - first) * 595).toBeGreaterThan(842 * 0.1) // a stamp is as high as a tenth of the page's width
})

it('stamps what comes in through a zone that asks for it', async () => {
  const zones = await owner.get('/dropzones')
  const zone = zones.find(({ name }: { name: string }) => name === 'Wareneingang')
  await owner.call('PUT', `/dropzones/${zone.id}/auto-stamp`, { enabled: true })
  // The second argument sends the file through the zone. The test sets no stamp itself, so the one
  // found below comes from the zone.
  const { id } = await owner.upload(pdfFile('Lieferung'), `/dropzones/${zone.id}/upload`)
  expect((await owner.get(`/documents/${id}/stamps`)).items).toMatchObject([{ kind: 'received' }])
})
