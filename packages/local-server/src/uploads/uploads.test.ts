/*
 * Checks uploads from the HTTP request to the stored file, and what reading, filing, previews and
 * search make of them. The tests share one running server and a member's token, so documents of
 * earlier tests are still there in later ones. Random bytes keep most files from passing for one
 * the firm already has; where a test wants a repeat, it sends the same bytes or the same
 * `clientId` on purpose. Reading goes on after the answer, so tests that depend on it poll for its
 * result.
 */
import { createHash, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { writePdf } from '../demo/writePdf'
import { startTestServer, type TestServer } from '../testing/startTestServer'

let server: TestServer
let token: string
beforeAll(async () => {
  server = await startTestServer()
  token = await server.tokenOf('member')
})
afterAll(() => server.stop())

const call = (method: string, path: string, body?: unknown) => server.call(method, path, body, token)
const hash = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

function sendForm(bytes: Uint8Array, fields: Record<string, string>, name = 'foto.jpg', type = 'image/jpeg') {
  const form = new FormData()
  for (const [key, value] of Object.entries(fields)) form.append(key, value)
  form.append('file', new Blob([new Uint8Array(bytes)], { type }), name)
  return call('POST', '/documents', form)
}

/**
 * The bytes lie under the plain document id, without an ending.
 */
const storedFile = (documentId: string) => readFileSync(join(server.data, 'files', documentId))

/** Sends a chunk whose connection breaks after half of it. */
function sendHalf(path: string, chunk: Uint8Array): Promise<void> {
  const { hostname, port } = new URL(server.url)
  return new Promise((done) => {
    // A raw socket can announce the whole length and then send only half: 262144 of 524288 bytes.
    const socket = connect(Number(port), hostname, () => {
      socket.write(
        `PUT /api${path} HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${token}\r\n` +
          `Content-Type: application/octet-stream\r\nContent-Length: ${chunk.length}\r\n\r\n`,
      )
      socket.write(chunk.subarray(0, chunk.length / 2), () => socket.destroy())
    })
    // Waits for the close alone, as a broken connection brings no answer to read.
    socket.on('close', () => done())
  })
}

it('counts a paper as received when it was captured, however late there was a network', async () => {
  const send = async (capturedAt: string) => {
    const at = `/documents/${(await sendForm(randomBytes(9), { capturedAt })).body.document.id}`
    // Merges the document and its booking period, so that one comparison covers both.
    return { ...(await call('GET', at)).body, ...(await call('GET', `${at}/booking-period`)).body }
  }
  // Ten minutes before the year ends by German winter time, which is an hour ahead of UTC. Counted
  // from the day of the upload, the paper would fall into a later period.
  const late = { receivedAt: '2025-12-31T22:50:00.000Z', period: '2025-12' }
  expect(await send(late.receivedAt)).toMatchObject(late)
  // A capture time in the future is not taken over as the time of receipt, so the result can't lie
  // after now.
  const ofClockAhead = await send('2999-01-01T00:00:00.000Z')
  expect(Date.parse(ofClockAhead.receivedAt)).toBeLessThanOrEqual(Date.now())
})

it('continues a broken upload, also after a restart, until every byte is there', async () => {
  // Ten chunks of 512 KiB and a rest of 17 bytes, so the last chunk is a short one.
  const file = randomBytes(5 * 2 ** 20 + 17)
  const begin = {
    clientId: 'gross-1',
    fileName: 'Plan.pdf',
    mime: 'application/pdf',
    size: file.length,
    sha256: hash(file),
  }
  const { id, chunkSize } = (await call('POST', '/uploads', begin)).body
  const send = (offset: number) =>
    call('PUT', `/uploads/${id}?offset=${offset}`, new Uint8Array(file.subarray(offset, offset + chunkSize)))

  expect((await send(0)).body).toEqual({ received: chunkSize })
  // Half a chunk must leave no trace: if its bytes were kept, the upload would resume at an offset
  // that the client doesn't expect.
  await sendHalf(`/uploads/${id}?offset=${chunkSize}`, file.subarray(chunkSize, 2 * chunkSize))
  await server.restart()

  const resumed = (await call('POST', '/uploads', begin)).body
  // The same `clientId`, size and digest lead back to the same row, and the file's length gives
  // one chunk as received.
  expect(resumed).toMatchObject({ id, received: chunkSize })
  const early = await call('POST', `/uploads/${id}/finish`, { fields: {} })
  expect([early.status, early.body.error.details]).toEqual([409, { received: chunkSize }])

  let offset = chunkSize
  const [one, twin] = await Promise.all([send(offset), send(offset)]) // two tabs at once
  // Sorted, because either of the two may come first. The other then finds the file one chunk
  // longer and gets 409.
  expect([one.status, twin.status].sort()).toEqual([200, 409])
  // Two chunks are there, so this starts at offset 1048576 and sends the remaining nine.
  for (offset += chunkSize; offset < file.length; offset += chunkSize) await send(offset)

  const first = await call('POST', `/uploads/${id}/finish`, { fields: { source: 'camera' } })
  expect(first.body).toMatchObject({ duplicate: false, clientId: 'gross-1', document: { source: 'camera' } })
  expect(storedFile(first.body.document.id).equals(file)).toBe(true)

  // The answer may have been lost: the same capture leads to the same document, and is new to the user.
  expect((await call('POST', '/uploads', begin)).body.received).toBe(file.length)
  // The uploaded file has been moved by now; the answer comes from the `documentId` kept with the
  // upload.
  const again = await call('POST', `/uploads/${id}/finish`, { fields: {} })
  expect(again.body).toMatchObject({ duplicate: false, document: { id: first.body.document.id } })
})

it('asks for the whole file again when it arrived damaged', async () => {
  const file = randomBytes(1000)
  const begin = { clientId: 'kaputt', fileName: 'a.jpg', mime: '', size: file.length, sha256: hash(file) }
  const { id } = (await call('POST', '/uploads', begin)).body
  const finish = () => call('POST', `/uploads/${id}/finish`, { fields: {} })
  // Other bytes of the right length: they pass the check for completeness, and only the digest
  // gives them away.
  await call('PUT', `/uploads/${id}?offset=0`, new Uint8Array(randomBytes(1000)))
  const damaged = await finish()
  expect([damaged.status, damaged.body.error.details]).toEqual([422, { received: 0 }])
  // Offset 0 is accepted again only because the damaged bytes were deleted.
  await call('PUT', `/uploads/${id}?offset=0`, new Uint8Array(file))
  expect((await finish()).status).toBe(201)
})

it('makes one document of a capture that is sent twice at the same time', async () => {
  const file = randomBytes(20_000)
  const answers = await Promise.all([1, 2, 3].map(() => sendForm(file, { clientId: 'doppelt' })))
  expect(new Set(answers.map(({ body }) => body.document.id)).size).toBe(1)
  // None is a duplicate, as all three are the same capture. The user would otherwise be told that
  // the firm had the file from elsewhere.
  expect(answers.map(({ body }) => body.duplicate)).toEqual([false, false, false])
  expect(storedFile(answers[0]!.body.document.id).equals(file)).toBe(true)
  // The same bytes under another `clientId` are a different capture, so here the digest finds the
  // document.
  expect((await sendForm(file, { clientId: 'anderswo' })).body.duplicate).toBe(true)
})

it('gives a file that is here already the project chosen with it, unless it has one', async () => {
  const file = randomBytes(500)
  const [first, other] = (await call('GET', '/cases')).body
  const sent = async (fields: Record<string, string>) => (await sendForm(file, fields)).body
  // Sent without a project first, so that the document is still free to be given one.
  const { document } = await sent({})
  expect(document.case).toBeNull()
  const chosen = { duplicate: true, document: { id: document.id, case: { id: first.id } } }
  expect(await sent({ caseId: first.id })).toMatchObject(chosen)
  // The document belongs to `first` by now, so choosing `other` changes nothing, and the answer
  // still names `first`.
  expect(await sent({ caseId: other.id })).toMatchObject(chosen)
  expect((await call('GET', `/documents/${document.id}`)).body.case.id).toBe(first.id)
})

it('keeps a paper in its uploader’s sight that is filed where only the office looks, and takes it once', async () => {
  // Worded like a payslip, so that reading recognises it as one and it is filed out of the
  // member's sight.
  const payslip = 'Gehaltsabrechnung Dezember 2026\nSozialversicherung 430,00\nLohnsteuer 310,00'
  const send = async () => (await sendForm(Buffer.from(payslip), {}, 'Lohn.txt', 'text/plain')).body
  const { id } = (await send()).document
  const seen = () => call('GET', `/documents/${id}`)
  await vi.waitFor(async () => expect((await seen()).body.docType).toBe('lohnabrechnung'), 10_000)
  // The member can still open the paper they handed in, but not the notes on it.
  expect((await call('GET', `/documents/${id}/notes`)).status).toBe(403)
  const asOwner = await server.callerFor('owner')
  await asOwner('PATCH', `/documents/${id}`, { title: 'Für das Kündigungsgespräch' })
  // Sent without a `clientId`, so the file has to be recognised by its digest although it is filed
  // elsewhere. The title is still the one from `Lohn.txt`: what the owner renamed it to must not
  // reach the member.
  expect(await send()).toMatchObject({ duplicate: true, document: { id, title: 'Lohn' } })
})

// Each row has one flaw: the unknown format has content, and the empty file has an ordinary type.
it.each([
  ['an unknown format', randomBytes(10), 'programm.exe', 'application/x-msdownload', 415],
  ['an empty file', Buffer.alloc(0), 'leer.txt', 'text/plain', 422],
])('refuses %s', async (_case, bytes, name, type, status) => {
  expect((await sendForm(bytes, {}, name, type)).status).toBe(status)
})

// The long name has 1 + 260 + 4 = 265 UTF-16 units, as each emoji takes two, and 249 are expected
// to remain. A 250th would be half an emoji, and `encodeURIComponent` throws on that.
it.each([
  ['a path', '../../server/tor.jpg', 'tor.jpg'],
  ['a sign that the longest name cuts in half', `a${'😀'.repeat(130)}.jpg`, `a${'😀'.repeat(124)}`],
])('opens a file whose name holds %s', async (_case, name, shown) => {
  const { body } = await sendForm(randomBytes(100), {}, name)
  const file = await fetch(`${server.url}/api/documents/${body.document.id}/file`, {
    headers: { Authorization: `Bearer ${token}` },
  })
  expect(file.status).toBe(200)
  expect(file.headers.get('Content-Disposition')).toBe(
    `inline; filename*=UTF-8''${encodeURIComponent(shown)}`,
  )
})

it('reads a paper, files it and finds it again', async () => {
  const lines = [
    'Glaserei Ott GmbH',
    'Rechnung',
    'Rechnungsnummer: GL-77',
    'Rechnungsdatum: 05.03.2026',
    'Rechnungsbetrag 1.190,00 €',
  ]
  const pdf = writePdf(lines.map((text, at) => ({ text, x: 50, y: 60 + at * 20 })))
  const { body } = await sendForm(pdf, { clientId: 'glas' }, 'scan.pdf', 'application/pdf')
  // The upload is answered before the paper has been read.
  expect(body.document.status).toBe('processing')

  const { id } = body.document
  // A failed expectation inside makes `waitFor` try again until reading is done.
  const read = await vi.waitFor(async () => {
    const answer = await call('GET', `/documents/${id}`)
    expect(answer.body.status).not.toBe('processing')
    return answer.body
  })
  // The title comes from the paper's content and has replaced `scan`, which the file name gave it.
  expect(read).toMatchObject({
    status: 'needs_review',
    docType: 'rechnung',
    title: 'Glaserei Ott GmbH GL-77',
    amountGross: 1190,
    documentDate: '2026-03-05',
    folder: { name: 'Rechnungen' },
  })
  const total = read.facts.find(({ key }: { key: string }) => key === 'total_gross')
  expect(total).toMatchObject({ valueNum: 1190, page: 1, quote: 'Rechnungsbetrag 1.190,00 €' })
  // The amount is the fifth line, written at 60 + 4 * 20 = 140, and its box begins a little above.
  // A precision of -1 allows a deviation of less than 5, so from about 125 to 135.
  expect(total.bbox.y).toBeCloseTo(130, -1)

  const found = (await call('GET', '/search?q=glaserei%20rechnungsbetrag')).body
  // Exactly this one may be found, though papers of earlier tests are on the server too.
  expect(found.items.map(({ document }: { document: { id: string } }) => document.id)).toEqual([id])
  expect(found.items[0].snippet).toContain('<mark>Glaserei</mark>')
})

it('keeps previews of papers, and shows none of confidential ones', async () => {
  const { body } = await sendForm(randomBytes(500), {}, 'tor.jpg')
  const path = `/documents/${body.document.id}`
  // No preview exists until a client sends one.
  expect((await call('GET', `${path}/thumb`)).body.error.code).toBe('thumb_missing')
  // The body is no real image; the test only needs to get the same bytes and type back.
  const put = await fetch(`${server.url}/api${path}/thumb?w=10&h=10`, {
    method: 'PUT',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'image/webp' },
    body: 'bild',
  })
  expect(put.status).toBe(204)
  const thumb = await fetch(`${server.url}/api${path}/thumb`, {
    headers: { Authorization: `Bearer ${token}` },
  })
  expect([thumb.headers.get('Content-Type'), await thumb.text()]).toEqual(['image/webp', 'bild'])

  await call('PATCH', path, { docType: 'lohnabrechnung' })
  const office = await server.tokenOf('owner') // only there it is seen at all
  const { body: hidden } = await server.call('GET', `${path}/thumb`, undefined, office)
  // The preview is still stored, but not even the office gets it: the code is `thumb_hidden`, not
  // `thumb_missing`.
  expect(hidden.error.code).toBe('thumb_hidden')
})

it('shows a photo that was sent as a sick note only to the office', async () => {
  const { id } = (await sendForm(randomBytes(500), { confidential: 'sick' })).body.document
  const office = await server.tokenOf('owner')
  const placeOf = async () =>
    (await server.call('GET', `/documents/${id}`, undefined, office)).body.folder.name
  // Filing happens after the upload is answered. Only once the paper lies in its folder does its
  // absence from the member's list mean anything.
  await vi.waitFor(async () => expect(await placeOf()).toBe('Personal'))
  const { items } = (await call('GET', '/documents?limit=100')).body
  expect(items.map((one: { id: string }) => one.id)).not.toContain(id)
})

it('opens a file by a link, but only that one, and never runs a page of it', async () => {
  const { body } = await sendForm(Buffer.from('<script>alert(1)</script>'), {}, 'seite.html', 'text/html')
  const other = await sendForm(randomBytes(500), {}, 'anderes.jpg')
  const ticket = (await call('GET', `/documents/${body.document.id}/file-token`)).body.token
  // Sent without an Authorization header, so the ticket in the address is all that opens the file.
  const open = (id: string) =>
    fetch(`${server.url}/api/documents/${id}/file?token=${encodeURIComponent(ticket)}`)
  const file = await open(body.document.id)
  expect(await file.text()).toBe('<script>alert(1)</script>')
  // As an attachment the page is saved by the browser, not shown, so its script doesn't run under
  // the server's address.
  expect(file.headers.get('Content-Disposition')).toMatch(/^attachment;/)
  expect((await open(other.body.document.id)).status).toBe(403)
})

it('files the bill that a saved mail brings, too, with its project', async () => {
  const cases = (await call('GET', '/cases')).body
  const caseId = cases[0].id
  // An empty line ends the headers of the mail and of each part. The PDF goes in as base64 because
  // the mail is joined as text.
  const mail = [
    'From: huber@werkzeug.example',
    'Subject: Ihre Rechnung',
    'Content-Type: multipart/mixed; boundary=x',
    '',
    '--x',
    'Content-Type: text/plain',
    '',
    'Anbei die Rechnung.',
    '--x',
    'Content-Type: application/pdf; name="Huber 77.pdf"',
    'Content-Transfer-Encoding: base64',
    '',
    Buffer.from(writePdf([{ text: 'Rechnung Nr. 77', x: 50, y: 60 }])).toString('base64'),
    '--x--',
  ].join('\r\n')
  const { body } = await sendForm(Buffer.from(mail), { caseId }, 'Huber.eml', 'message/rfc822')
  // The answer describes the mail itself, filed as a letter so that it isn't taken for a second
  // bill.
  expect(body.document).toMatchObject({ mime: 'message/rfc822', docType: 'brief' })
  const { items } = (await call('GET', `/documents?caseId=${caseId}&limit=200`)).body
  // The answer doesn't mention the enclosed bill, so it is looked up in the project. It got the
  // mail's `caseId`, and its title is the attachment's name without the ending.
  expect(items.map(({ title }: { title: string }) => title)).toContain('Huber 77')
})
