/*
 * Checks the editor from outside, by HTTP calls to one running server, and at the end the printing
 * of blocks and tables directly. The server and the archives of owner and member are shared by all
 * tests, so each test writes its own letter and searches for words that occur nowhere else. A new
 * letter starts at version 0, and each save has to send the version the one before left behind.
 * Many tests export the same letter repeatedly and compare ids, which shows whether a paper was
 * kept or a new one filed.
 */
import { markdownToDoc, normalizeEditorDoc, type RichTextNode } from '@vandrel/shared'
import type { DocumentLink } from '@vandrel/shared/wire/documents'
import type { EditorDoc } from '@vandrel/shared/wire/editor'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { archiveOf, type Archive } from '../testing/archiveOf'
import { startTestServer, type TestServer } from '../testing/startTestServer'
import { blocksOfText, cellsOf } from './letterOf'

const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/**
 * Set once in `beforeAll`. Settings and papers that one test changes stay changed for the tests
 * after it.
 */
let server: TestServer
let owner: Archive
let member: Archive
beforeAll(async () => {
  // The server has to run before the archives can be opened; those two can then open side by side.
  server = await startTestServer()
  ;[owner, member] = await Promise.all([archiveOf(server, 'owner'), archiveOf(server, 'member')])
})
afterAll(() => server.stop())

/**
 * Written by the owner. Returns the document as the server answers it, not the whole response.
 */
const letter = async (markdown: string): Promise<EditorDoc> =>
  (
    await owner.call('POST', '/editor-docs', {
      title: 'Brief',
      kind: 'letter',
      content: markdownToDoc(markdown),
    })
  ).body
/**
 * The word goes into the address as it is, so it has to be a single plain one.
 */
const found = async (word: string): Promise<string[]> =>
  (await owner.get(`/documents?q=${word}`)).items.map(({ id }: { id: string }) => id)

it('keeps a sitting as one entry of the history, and files a long text whole', async () => {
  const { id } = await letter('')
  // The text fills several pages, has characters beyond Latin-1, and holds 300 letters without a
  // space to break at. The last word shows whether the end arrived.
  const content = markdownToDoc(
    `${'Şahin schreibt 😀 und schreibt. '.repeat(400)}\n\n${'x'.repeat(300)} Schlusswort`,
  )
  // Two saves by one person right after each other; the history below has one entry for both.
  for (const version of [0, 1]) await owner.call('PUT', `/editor-docs/${id}`, { version, content })

  const file = async () => (await member.call('POST', `/editor-docs/${id}/export`, { format: 'pdf' })).body
  const { document } = await file()
  expect(await file()).toEqual({ document }) // unchanged, it isn't filed twice
  // Removes the stored prints from the journal. The next export has to recognise the unchanged
  // letter without them.
  await server.rewrite((journal) => journal.replace(/,"prints":\{[^}]*\}/g, '')) // as it was kept at first
  expect(await file()).toEqual({ document })
  expect((await owner.get(`/documents/${document.id}`)).pages.length).toBeGreaterThan(2)
  expect(await found('Schlusswort')).toEqual([document.id])
  // Comparing arrays this way also checks their length: three entries, newest first.
  expect(await owner.get(`/editor-docs/${id}/history`)).toMatchObject([
    { label: 'Als PDF abgelegt', documentId: document.id },
    { label: 'Bearbeitet' },
    { label: 'Angelegt' },
  ])
  expect((await owner.call('GET', `/editor-docs/${id}/file?format=docx`)).status).toBe(501)
})

it('sends a letter as it was signed, until its words are changed', async () => {
  const { id } = await letter('Hiermit lege ich Berufung ein.')
  // Exports without naming a format and returns the id of the paper, so equal ids mean nothing new
  // was filed.
  const file = async () => (await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  const headers = { Authorization: `Bearer ${await server.tokenOf('owner')}` }
  // Fetches the file of a letter or of a filed document, depending on the path.
  const pdf = async (path: string) => (await fetch(`${server.url}/api${path}/file`, { headers })).text()
  const filed = await file()
  await owner.whenRead(filed)
  const place = { page: 1, x: 0.1, y: 0.7, width: 0.3, image: PNG }
  expect((await owner.call('POST', `/documents/${filed}/sign`, place)).status).toBe(204)

  expect(await file()).toBe(filed)
  // The letter's own file is the signed paper, not a fresh print without the signature.
  expect(await pdf(`/editor-docs/${id}`)).toEqual(await pdf(`/documents/${filed}`))

  const save = (version: number, body: object) =>
    owner.call('PUT', `/editor-docs/${id}`, { version, ...body })
  // The same sentence in three runs, the middle one marked with a comment. The words don't change,
  // so the paper must not either.
  const words = ['Hiermit lege ich ', 'Berufung', ' ein.'].map((text) => ({ type: 'text', text }))
  const marks = [{ type: 'comment', attrs: { id: 'c' } }]
  const paragraph = { type: 'paragraph', content: [words[0], { ...words[1], marks }, words[2]] }
  const comments = [{ id: 'c', text: 'Fristgerecht?' }]
  // Comments and a mail address appear on no page, and the subject repeats the title.
  await save(0, {
    content: { type: 'doc', content: [paragraph] },
    meta: { comments, email: 'gericht@a.example', subject: 'Brief' },
  })
  expect(await file()).toBe(filed)
  const [project] = await owner.get('/cases')
  // Changing the project keeps the paper and takes it along.
  await save(1, { caseId: project.id })
  expect(await file()).toBe(filed)
  expect((await owner.get(`/documents/${filed}`)).case).toMatchObject({ id: project.id })
  await save(2, { title: 'Berufung' })
  // Changed company settings don't replace a letter that has already been signed.
  await owner.call('PATCH', '/settings/company', { phone: '040 998877' })
  expect(await file()).toBe(filed)
  expect((await owner.get(`/documents/${filed}`)).title).toBe('Berufung')

  // Renamed by hand after filing: the paper has to keep this name when it becomes the earlier
  // version.
  await owner.call('PATCH', `/documents/${filed}`, { title: 'Von Hand benannt' })
  // Other words at last, so the next export is a new paper. The member files it, and the owner is
  // told.
  await save(3, { content: markdownToDoc('Zurückgenommen.') })
  const corrected = await member.call('POST', `/editor-docs/${id}/export`, {})
  expect(corrected.body.document.id).not.toBe(filed)
  expect((await owner.get(`/documents/${filed}`)).title).toBe('Von Hand benannt (frühere Fassung)')
  expect((await owner.get('/notifications')).items[0]).toMatchObject({
    title: 'Es gibt eine neuere Fassung',
    href: `/dokument/${corrected.body.document.id}`,
  })
})

it('sends a letter with the enclosures it was filed with, and as it was signed', async () => {
  const { id } = await letter('Hiermit lege ich mit zwei Anlagen Berufung ein.')
  const documentIds = [(await owner.paper('Sägen-Lang 2093')).id]
  const { documentId } = (await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })).body
  // The paper with enclosures becomes the one the letter counts as filed under.
  expect((await owner.get(`/editor-docs/${id}`)).exportedDocumentId).toBe(documentId)

  await owner.whenRead(documentId)
  const place = { page: 1, x: 0.1, y: 0.7, width: 0.3, image: PNG }
  expect((await owner.call('POST', `/documents/${documentId}/sign`, place)).status).toBe(204)
  await owner.call('PATCH', '/settings/company', { phone: '040 112233' })
  // A plain export returns the signed paper with its enclosures, even after the company's phone
  // number has changed.
  expect((await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id).toBe(documentId)
  expect((await owner.get(`/documents/${documentId}`)).title).toBe('Brief mit Anlagen')
})

it('still knows a subject of two lines once the letter is signed', async () => {
  const { id } = await letter('Hiermit lege ich für den Kläger Berufung ein.')
  // The repeated court name makes the subject longer than one line on the page.
  const subject = `Berufung Çelik ./. Hausverwaltung Süd GmbH (${'Amtsgericht Stuttgart '.repeat(3)}8 C 1187/26)`
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, meta: { subject } })
  const { document } = (await owner.call('POST', `/editor-docs/${id}/export`, {})).body
  const place = { page: 1, x: 0.1, y: 0.7, width: 0.3, image: PNG }
  await owner.call('POST', `/documents/${document.id}/sign`, place)
  await owner.whenRead(document.id)
  const { status, facts } = await owner.get(`/documents/${document.id}`)
  expect(status).toBe('filed')
  // The subject has to come back as one string, without a trace of the line break.
  expect(facts).toContainEqual(expect.objectContaining({ key: 'subject', valueText: subject }))
})

it('leaves the last customer’s letter its name when the next one’s is written over it', async () => {
  const { id } = await letter('Sehr geehrte Frau Ahlers, der Schrank ist fertig.')
  const save = (version: number, body: object) =>
    owner.call('PUT', `/editor-docs/${id}`, { version, ...body })
  const file = async () => (await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  await save(0, { title: 'Schrank Ahlers', meta: { recipient: 'Frau\nAhlers' } })
  const papers = [await file()]
  // The title changes while the text is still as filed, so this save renames the old paper for the
  // moment.
  await save(1, { title: 'Tisch Brandt' })
  // Now the text changes as well. The first paper has to get its former name back, or it would be
  // called after the next customer.
  await save(2, { content: markdownToDoc('Sehr geehrter Herr Brandt, der Tisch ist fertig.') })
  papers.push(await file())
  const titles = papers.map(async (paper) => (await owner.get(`/documents/${paper}`)).title)
  expect(await Promise.all(titles)).toEqual(['Schrank Ahlers (frühere Fassung)', 'Tisch Brandt'])

  await save(3, { title: 'Neuer Brief', meta: { recipient: 'Holz Maier GmbH\nHafen 1' } })
  // The first line of the recipient leads the file name, followed by the title.
  expect((await owner.get(`/documents/${await file()}`)).fileName).toBe('Holz Maier GmbH Neuer Brief.pdf')
})

it('names the paper of a copied letter after its subject, not after the former customer', async () => {
  const { id } = await letter('Ihre Bewerbung hat uns gefallen.')
  const meta = { recipient: 'Jens Lindner\nWeg 2', subject: 'Zusage' }
  // A copied title still names the former customer, so the paper takes its name from the subject
  // and the file name adds the new recipient.
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, title: 'Kopie von Absage Hofer', meta })
  const { document } = (await owner.call('POST', `/editor-docs/${id}/export`, {})).body
  const paper = () => owner.get(`/documents/${document.id}`)
  expect(await paper()).toMatchObject({ title: 'Zusage', fileName: 'Jens Lindner Zusage.pdf' })
  // A title the user gives afterwards wins over the subject, and the paper follows it.
  await owner.call('PUT', `/editor-docs/${id}`, { version: 1, title: 'Zusage Lindner' })
  expect((await paper()).title).toBe('Zusage Lindner')
})

it('calls a letter filed only while its paper is valid', async () => {
  const { id } = await letter('An den falschen Empfänger.')
  const { document } = (await owner.call('POST', `/editor-docs/${id}/export`, {})).body
  const filedId = async () => (await owner.get(`/editor-docs/${id}`)).exportedDocumentId
  expect(await filedId()).toBe(document.id)
  await owner.call('POST', `/documents/${document.id}/void`, { reason: 'falscher Empfänger' })
  // The letter itself remains, but no longer points to the voided paper.
  expect(await filedId()).toBeNull()
})

it('marks the paper of a letter that was corrected and filed again, also for whoever is to approve it', async () => {
  const { id } = await letter('Wir kommen am Montag.')
  const file = async () => (await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  const former = await file()
  const documentIds = [(await owner.paper('Sägen-Lang 2093')).id]
  // The same letter is now filed twice, alone and with enclosures. Correcting it has to mark both
  // papers.
  const enclosing = (await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })).body
    .documentId
  const titleOf = async (paperId: string) => (await owner.get(`/documents/${paperId}`)).title
  expect(await titleOf(former)).toBe('Brief')
  // Opened before the correction, so the task already exists when its paper is renamed.
  await owner.call('POST', `/documents/${former}/request-approval`, {})
  await owner.call('PUT', `/editor-docs/${id}`, {
    version: 0,
    content: markdownToDoc('Wir kommen am Dienstag.'),
  })
  const newest = await file()

  expect(await titleOf(newest)).toBe('Brief')
  expect(await titleOf(enclosing)).toBe('Brief mit Anlagen (frühere Fassung)')
  const { title, links } = await owner.get(`/documents/${former}`)
  // The former paper links to the newest, so whoever opens it finds the current one.
  expect([title, links[0].other.id]).toEqual(['Brief (frühere Fassung)', newest])
  expect(await member.get('/tasks')).toContainEqual(
    expect.objectContaining({ title: 'Brief (frühere Fassung) freigeben' }),
  )
})

it('tells whoever files a corrected letter that a working link still shows the earlier one', async () => {
  const { id } = await letter('Die Küche kommt am 14. Januar.')
  const file = async () => (await member.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  const terms = {
    resourceType: 'document',
    resourceId: await file(),
    mode: 'view',
    expiresInDays: 7,
    watermark: false,
  }
  // Returns the id of the link, which is needed to revoke it.
  const share = async (recipientLabel: string) =>
    (await owner.call('POST', '/share-links', { ...terms, recipientLabel })).body.link.id
  // Two links for the same recipient, who should be named once in the notice.
  await share('Familie Süß')
  await share('Familie Süß')
  // A revoked link shows nothing any more and must not be mentioned.
  await owner.call('POST', `/share-links/${await share('Bert Klein')}/revoke`)
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, content: markdownToDoc('Am 21. Januar.') })
  const newest = await file()
  // The member filed the correction, so the notice goes to the member, though the owner made the
  // links.
  expect((await member.get('/notifications')).items[0]).toMatchObject({
    body: '„Brief“: Der Link für Familie Süß zeigt noch die frühere.',
    href: `/dokument/${newest}`,
  })
})

it('fills the head of a serial letter, and misses placeholders of two words', async () => {
  const { id } = await letter('Es gilt {{neuer Preis}}.')
  const stored = await owner.get(`/editor-docs/${id}`)
  const meta = { customerNumber: '{{kundennr}}' }
  // Sends the stored document back whole; its own version goes along and passes the check.
  await owner.call('PUT', `/editor-docs/${id}`, { ...stored, meta })
  const rows = [{ name: 'Anna Hofer', fields: { kundennr: 'Zirbelnuss' } }]
  const serial = (more = {}) => owner.call('POST', `/editor-docs/${id}/serial`, { rows, ...more })
  // Without `confirm` the answer is a preview. The placeholder of two words is reported in lower
  // case.
  expect((await serial()).body.recipients).toMatchObject([{ missing: ['neuer preis'] }])
  const { documents } = (await serial({ confirm: true })).body
  // Finding the value by search shows that the placeholder in the customer number was filled, not
  // just those in the text.
  expect(await found('Zirbelnuss')).toEqual([documents[0].id])
})

it('fills a serial letter for each recipient, and says beforehand what is missing for whom', async () => {
  // Part of the second placeholder is bold, which splits it into two runs of text; it still has to
  // be recognised.
  const { id } = await letter('{{anrede}},\n\nwir kommen am {{ter**min**}}.')
  const rows = [
    {
      name: 'Anna Hofer',
      address: 'Rebenweg 18',
      salutation: 'Liebe Anna,',
      fields: { termin: 'Nikolaustag' },
    },
    { name: 'Bert' },
    { name: 'Bert' }, // listed twice by mistake
  ]
  const serial = async (more = {}) =>
    (await owner.call('POST', `/editor-docs/${id}/serial`, { partyIds: [], rows, ...more })).body
  // The recipient listed twice appears once. The salutation isn't reported missing for him,
  // although his row has none; only the date is.
  expect((await serial()).recipients).toEqual([
    { name: 'Anna Hofer', address: ['Rebenweg 18'], missing: [] },
    { name: 'Bert', address: [], missing: ['termin'] },
  ])
  // The preview has filed nothing yet.
  expect(await found('Nikolaustag')).toEqual([])

  const { documents, combined } = await serial({ confirm: true, combined: true })
  // The word stands in the first recipient's own letter and in the combined file, and nowhere
  // else.
  expect(new Set(await found('Nikolaustag'))).toEqual(new Set([documents[0].id, combined.id]))
  expect((await owner.get(`/documents/${combined.id}`)).pages).toHaveLength(2)
  expect(await serial({ confirm: true, combined: true })).toEqual({ documents, combined }) // after a lost answer
})

it('attaches what it can, and keeps a letter with a confidential enclosure confidential', async () => {
  const { id } = await letter('Anbei die Nachweise.')
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, title: 'Klage mit Anlagen' })
  // A paper from a folder the member may not read, which is what makes this enclosure
  // confidential.
  const payslip = (await owner.table('Personal')).items[0]!.document
  const [invoice, note] = [await owner.paper('Sägen-Lang 2093'), await owner.upload('nur Text')]
  const documentIds = [invoice.id, note.id, payslip.id]
  // One enclosure out of the member's sight refuses the whole request, with the answer for
  // something that doesn't exist.
  expect((await member.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })).status).toBe(404)

  const { body } = await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })
  // The plain text upload can't be attached. It is reported as skipped instead of stopping the
  // rest.
  expect(body).toMatchObject({
    anlagen: [{ id: invoice.id }, { id: payslip.id }],
    skipped: [{ id: note.id }],
  })
  const paper = await owner.get(`/documents/${body.documentId}`)
  expect([paper.title, paper.pages.length]).toEqual(['Klage mit Anlagen', 3])
  const again = await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })
  expect(again.body).toEqual(body)
  expect((await member.call('GET', `/documents/${body.documentId}`)).status).toBe(404)
  // The member still sees that something was filed, but not the id of the paper.
  expect((await member.get(`/editor-docs/${id}/history`))[0].documentId).toBeNull()
})

it('calls the paper of a letter whose correction was taken back the newest again', async () => {
  const { id } = await letter('Am Montag, mit Nachweis.')
  const documentIds = [(await owner.paper('Sägen-Lang 2093')).id]
  const file = async () =>
    (await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })).body.documentId
  const rewrite = (version: number, text: string) =>
    owner.call('PUT', `/editor-docs/${id}`, { version, content: markdownToDoc(text) })
  const first = await file()
  await rewrite(0, 'Am Dienstag, mit Nachweis.')
  const second = await file()
  // Back to the first wording, though as a new version. The export has to find the first paper
  // again instead of filing a third.
  await rewrite(1, 'Am Montag, mit Nachweis.')
  expect(await file()).toBe(first)

  const { title, links } = await owner.get(`/documents/${first}`)
  // The roles are swapped: the first paper loses its suffix, and the second now carries it.
  expect([title, links.map(({ other }: DocumentLink) => other.title)]).toEqual([
    'Brief mit Anlagen',
    ['Brief mit Anlagen (frühere Fassung)'],
  ])
  expect(links[0].other.id).toBe(second)
})

it('keeps comments on a filed letter from guests', async () => {
  const [{ id }, guest] = [await letter('Guten Tag'), await archiveOf(server, 'guest')]
  const meta = { subject: 'Termin', comments: [{ text: 'Zahlt spät.' }] }
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, meta })
  const { document } = (await owner.call('POST', `/editor-docs/${id}/export`, { format: 'pdf' })).body
  const { folder } = await owner.get(`/documents/${document.id}`)
  const people = (await owner.get('/forms/people')).filter(({ role }: { role: string }) => role === 'guest')
  const rights = { mode: 'people', people: people.map((one: { id: string }) => one.id) }
  // Opens the folder of the filed letter to guests, who can then open the letter in the editor
  // too.
  await owner.call('PUT', `/folders/${folder.id}/rights`, rights)
  // The guest gets the details without the comments; the owner still gets both.
  expect((await guest.get(`/editor-docs/${id}`)).meta).toEqual({ subject: 'Termin' })
  expect((await owner.get(`/editor-docs/${id}`)).meta).toEqual(meta)
})

it('keeps a corrected letter where its former paper was put, from those who may not read it', async () => {
  const { id } = await letter('Du warst am Montag zu spät.')
  const file = async () => (await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  const rewrite = (version: number, text: string) =>
    owner.call('PUT', `/editor-docs/${id}`, { version, content: markdownToDoc(text) })
  // From here on the letter belongs to a folder the member can't read, and each later version has
  // to follow it there.
  await owner.move([await file()], 'Personal')
  const papers: string[] = []
  // The index of each day is also the version the save has to send: 0, then 1.
  for (const [version, day] of ['Dienstag', 'Mittwoch'].entries()) {
    await rewrite(version, `Du warst am ${day} zu spät.`)
    papers.push(await file())
  }
  await rewrite(2, 'Du warst am Donnerstag zu spät.')
  const documentIds = [(await owner.paper('Sägen-Lang 2093')).id]
  // Filing with enclosures takes another route, which has to keep the folder as well.
  papers.push((await owner.call('POST', `/editor-docs/${id}/mit-anlagen`, { documentIds })).body.documentId)
  for (const paper of papers) {
    expect((await owner.get(`/documents/${paper}`)).folder.name).toBe('Personal')
    expect((await member.call('GET', `/documents/${paper}`)).status).toBe(404)
  }
  // The letter is hidden along with its papers, as its text would tell the same.
  expect((await member.call('GET', `/editor-docs/${id}`)).status).toBe(404)
  expect((await owner.get(`/editor-docs/${id}`)).exportedDocumentId).toBe(papers.at(-1))

  const [project] = await owner.get('/cases')
  await owner.call('PUT', `/editor-docs/${id}`, {
    version: 3,
    caseId: project.id,
    meta: { subject: 'Verspätung' },
  })
  const { folder, case: given } = await owner.get(`/documents/${await file()}`)
  // Assigning a project doesn't bring the letter out of the protected folder: the project is set,
  // the folder stays.
  expect([folder.name, given?.id]).toEqual(['Personal', project.id])
})

it('files a letter that is written over for the next customer in their project, wherever the last one was put', async () => {
  const { id } = await letter('Der Termin bei Ihnen wird verschoben.')
  const file = async () => (await owner.call('POST', `/editor-docs/${id}/export`, {})).body.document.id
  const [last, next] = await owner.get('/cases')
  // Puts the paper into the folder named after the first project.
  await owner.move([await file()], last.name)
  const content = markdownToDoc('Ihr Auftrag wird nicht fertig.')
  await owner.call('PUT', `/editor-docs/${id}`, { version: 0, caseId: next.id, content })
  const { folder, case: project } = await owner.get(`/documents/${await file()}`)
  // Unlike a protected folder, that of another project isn't kept: the new paper goes to the next
  // customer's.
  expect([folder.name, project.id]).toEqual([next.name, next.id])
})

it('gives a block to the one who came first, until they leave', async () => {
  // The name of the room contains a colon, so it is encoded to pass as one part of the path.
  const path = `/collab/${encodeURIComponent(`editor:${(await letter('')).id}`)}/heartbeat`
  const beat = async (who: Archive, more = {}) =>
    (await who.call('POST', path, { block: 'p0', lock: true, ...more })).body
  await beat(owner)
  // Both count as editors, but the lock stays with the owner, who asked first.
  expect(await beat(member)).toMatchObject({
    editors: [{}, {}],
    locks: [{ block: 'p0', name: 'Miriam Kessler' }],
  })
  // Leaving frees the block at once, and the member's next heartbeat gets it.
  await beat(owner, { leave: true })
  expect(await beat(member)).toMatchObject({
    editors: [{}],
    locks: [{ name: expect.stringContaining('Jonas') }],
    denied: null,
  })
})

it('prints whatever was stored, with exact quantities and the positions once', async () => {
  // Nodes that no editor would write: null, a number, a table whose row has no type, a picture
  // without attributes.
  const odd = [null, 7, { type: 'table', content: [{ content: 'x' }] }, { type: 'image', attrs: null }]
  const inline = [
    { type: 'mention', text: 5 },
    { type: 'text', text: {} },
  ]
  // The positions sit inside a quote, where printing has to find them without adding them a second
  // time at the end.
  const quote = {
    type: 'blockquote',
    content: [{ type: 'positions' }, { type: 'paragraph', content: inline }],
  }
  const positions = [null, { description: 'Stahlträger', quantity: 0.125, unit: 't', unitPrice: 800 }]
  const { body: doc } = await owner.call('POST', '/editor-docs', {
    kind: 'letter',
    content: { type: 'doc', content: [...odd, quote] },
    meta: { positions, recipient: [{}], date: [], subject: 3, skonto: 'ja', deductions: {} },
  })
  const request = { rows: [{ name: 'Bert' }], confirm: true }
  expect((await owner.call('POST', `/editor-docs/${doc.id}/serial`, request)).status).toBe(200)
  const printed = JSON.stringify(blocksOfText(normalizeEditorDoc(doc.content, doc.meta), doc.meta))
  // Exactly one match means the positions are printed once, and 0.125 isn't rounded to fewer
  // places.
  expect(printed.match(/"Stahlträger","[^"]+"/g)).toEqual(['"Stahlträger","0,125"'])
})

it('prints the lists in a table, and its photos above their row', () => {
  const textNode = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] })
  const photo = (alt: string) => ({ type: 'image', attrs: { src: 'data:image/png;base64,AA==', alt } })
  const row = (type: string, ...cells: RichTextNode[][]) => ({
    type: 'tableRow',
    content: cells.map((content) => ({ type, content })),
  })
  const findings = {
    type: 'bulletList',
    content: ['Riss 0,3 mm', 'Putz hohl'].map((text) => ({ type: 'listItem', content: [textNode(text)] })),
  }
  const table = {
    type: 'table',
    content: [
      row('tableHeader', [textNode('Stelle')], [textNode('Befund')]),
      row('tableCell', [textNode('Nordwand')], [findings, photo('Riss')]),
      row('tableCell', [textNode('Sockel')], [textNode('trocken')]),
      row('tableCell', [photo('Sockel links')], [photo('Sockel rechts')]),
    ],
  }
  // Joins the runs of a cell, as the test is about its words, not their formatting.
  const words = (cell: unknown) => (cell as { text: string }[]).map(({ text }) => text).join('')
  // Reduces a table to the words of its cells and a picture to its alternative text, so their
  // order can be compared.
  const printed = blocksOfText({ type: 'doc', content: [table] }).map((block) =>
    block.kind === 'table'
      ? block.rows.map((cells) => cells.map(words))
      : block.kind === 'picture' && block.alt,
  )
  // A photo splits the table: the heading row comes first, then the picture, then the rest. The
  // last row held nothing but photos and leaves no empty row behind.
  expect(printed).toEqual([
    [['Stelle', 'Befund']],
    'Riss',
    [
      ['Nordwand', '• Riss 0,3 mm\n• Putz hohl'],
      ['Sockel', 'trocken'],
    ],
    'Sockel links',
    'Sockel rechts',
  ])
})

it('prints each value of a table with merged cells below its heading', () => {
  const cell = (text: string, attrs = {}) => ({
    type: 'tableCell',
    attrs,
    content: [{ type: 'paragraph', content: [{ type: 'text', text }] }],
  })
  // The first row spans three columns, "Keller" reaches down over two rows, and "Mittel" covers
  // two columns. The fourth row therefore has just two cells of its own.
  const rows = [
    [cell('Feuchte im Keller', { colspan: 3, rowspan: 1 })],
    [cell('Raum'), cell('Stelle'), cell('%')],
    [cell('Keller', { colspan: 1, rowspan: 2 }), cell('Nord'), cell('4,8')],
    [cell('Süd'), cell('3,1')],
    [cell('Mittel', { colspan: 2, rowspan: 1 }), cell('4,0')],
  ]
  const table = { type: 'table', content: rows.map((content) => ({ type: 'tableRow', content })) }
  const [printed] = blocksOfText({ type: 'doc', content: [table] })
  // Covered places become empty cells, so "Süd" stands below "Stelle" and "4,0" below "%". The
  // first row stays a single cell.
  expect(printed).toMatchObject({
    rows: [
      [[{ text: 'Feuchte im Keller' }]],
      [[{ text: 'Raum' }], [{ text: 'Stelle' }], [{ text: '%' }]],
      [[{ text: 'Keller' }], [{ text: 'Nord' }], [{ text: '4,8' }]],
      [[], [{ text: 'Süd' }], [{ text: '3,1' }]],
      [[{ text: 'Mittel' }], [], [{ text: '4,0' }]],
    ],
  })
  // `cellsOf` has to fill the same gaps, with empty strings.
  expect(cellsOf(table).slice(3)).toEqual([
    ['', 'Süd', '3,1'],
    ['Mittel', '', '4,0'],
  ])
})

it('lists documents without the data of their pictures', async () => {
  const image = (src: string) => ({ type: 'doc', content: [{ type: 'image', attrs: { src, alt: 'Dach' } }] })
  const { id } = (await owner.call('POST', '/editor-docs', { title: 'Fotos', content: image(PNG) })).body
  const listed = (await owner.get('/editor-docs')).find((doc: { id: string }) => doc.id === id)
  // The list empties the source of the picture but keeps the node and its text; opening the
  // document returns the picture whole.
  expect([listed.content, (await owner.get(`/editor-docs/${id}`)).content]).toEqual([image(''), image(PNG)])
})
