/*
 * Answers the HTTP requests that list, change, file and deliver documents, correct their facts and
 * open a file by link. A signed-in request first finds its document through the session, then
 * checks its state, collects the changes and writes them together with a history entry. Facts and
 * history are replaced as whole arrays, built from the document that was found. Writes that belong
 * together run inside `records.together`. The link routes work without a session: a signed-in
 * caller first fetches a ticket, and the ticket then stands in for the sign-in. Both ways of
 * opening a file end in `sendFile`.
 */
import { createReadStream } from 'node:fs'
import { readFile, stat, writeFile } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { Hono, type Context } from 'hono'
import { isDocTypeId, isSensitiveDocType } from '@vandrel/shared'
import type { SignedIn } from '../accounts/session'
import { chooseFolder } from '../filing/chooseFolder'
import { foldersOf } from '../filing/folders'
import { readInput } from '../http/input'
import { readPage } from '../http/page'
import { forbidden, invalid, notFound, Refusal } from '../http/refusal'
import { ownCaseId } from '../office/ownCaseId'
import { scoreDocument, searchTerms } from '../search/scoreDocument'
import type { Server } from '../server'
import { describeDetail, describeFiling, describeSummary } from './describeDocument'
import type { StoredDocument } from './document'
import { correctFact, isActive, summarizeFacts } from './facts'
import { opensSafely } from './fileTypes'
import { documentFilter } from './filterDocuments'
import { closeReview, documentsOf, findDocument } from './findDocuments'
import { historyEntry } from './history'
import { partyFor } from './partyFor'
import { takeForm } from './uploadRoutes'

/**
 * Ten minutes: 10 * 60,000 = 600,000 ms.
 */
const FILE_TICKET_MS = 10 * 60_000
const THUMB_MAX_BYTES = 200_000

export function documentRoutes(server: Server) {
  const { records, files, tickets } = server
  const routes = new Hono<SignedIn>()
  const find = (c: Context<SignedIn>) => findDocument(server, c.var.session, c.req.param('id') ?? '')
  const answer = (c: Context, document: StoredDocument) => c.json(describeDetail(server, document))

  routes.get('/', (c) => {
    const matches = documentFilter(c.req.query())
    const terms = searchTerms(c.req.query('q') ?? '')
    // A document has to pass the filter and also score above 0, even when `q` is missing and the
    // terms come from an empty string.
    const all = documentsOf(server, c.var.session.tenant.id).filter(
      (document) => matches(document) && scoreDocument(server, document, terms) > 0,
    )
    // Paging comes after filtering, so `total` counts all matches: with 120 matches and 50 on the
    // page, it is 120.
    const { items, nextCursor } = readPage(c, all)
    return c.json({
      items: items.map((document) => describeSummary(server, document)),
      nextCursor,
      total: all.length,
      totalCapped: false,
    })
  })

  routes.post('/', (c) => takeForm(server, c))

  routes.get('/:id', (c) => answer(c, find(c)))

  routes.patch('/:id', async (c) => {
    const document = find(c)
    const input = await readInput(c)
    // Fields that were not sent stay out of this object and so keep their stored value. All input
    // is checked before the one write at the end, so an invalid field leaves the document
    // unchanged.
    const changes: Partial<StoredDocument> = {}
    if (input.has('title')) changes.title = input.text('title', { label: 'Der Titel', max: 200 })
    if (input.has('docType')) {
      if (!isDocTypeId(input.values.docType)) throw invalid('docType', 'Diesen Dokumenttyp gibt es nicht.')
      // A type chosen by a person is certain, hence the confidence of 1.
      Object.assign(changes, { docType: input.values.docType, typeConfidence: 1 })
    }
    if (input.has('caseId')) {
      changes.caseId = ownCaseId(server, document.tenantId, input.optionalText('caseId'))
    }
    return answer(c, change(c, document, changes, 'document.changed', 'Geändert'))
  })

  routes.post('/:id/confirm', async (c) => {
    const document = find(c)
    refuseWhileReading(document)
    const input = await readInput(c)
    // Null means that no selection was sent, and then every proposed fact is confirmed; an empty
    // list confirms none.
    const ids = input.has('factIds') ? input.texts('factIds') : null
    const facts = document.facts.map((fact) =>
      fact.status === 'proposed' && (!ids || ids.includes(fact.id))
        ? { ...fact, status: 'confirmed' as const }
        : fact,
    )
    // Without a selection the document is done at once. With one, every active fact must be
    // confirmed: if A and B are proposed and active and only A is sent, B is still open, so the
    // review stays open and the status does not change.
    const isDone = !ids || facts.every((fact) => !isActive(fact) || fact.status === 'confirmed')
    return records.together(() => {
      if (isDone) closeReview(server, document.id)
      const changes = { facts, ...(isDone ? { status: 'filed' as const } : {}) }
      return answer(c, change(c, document, changes, 'document.confirmed', 'Bestätigt und abgelegt'))
    })
  })

  routes.post('/:id/void', async (c) => {
    const reason = (await readInput(c)).text('reason', { label: 'Der Grund' })
    // Looked up after the body has been read: nothing is awaited between here and the write, so
    // the history that gets extended is the current one.
    const document = find(c)
    return records.together(() => {
      closeReview(server, document.id)
      // Deadlines of a voided document are closed, not deleted.
      for (const { id } of records.list('deadlines', ({ documentId }) => documentId === document.id)) {
        records.patch('deadlines', id, { status: 'done' })
      }
      return answer(c, change(c, document, { status: 'voided' }, 'document.voided', `Ungültig: ${reason}`))
    })
  })

  routes.post('/:id/reprocess', (c) => {
    const document = find(c)
    // The status is written before the document is queued, so confirming, organizing and
    // correcting facts are refused from this moment on. The 202 says that the reading itself is
    // still to come.
    change(
      c,
      document,
      { status: 'processing', errorMessage: null },
      'document.reprocess',
      'Wird neu gelesen',
    )
    server.reader.queue(document.id)
    return c.json({ ok: true }, 202)
  })

  routes.post('/:id/organize', (c) => {
    const document = find(c)
    refuseWhileReading(document)
    const zone = document.zoneId ? records.get('zones', document.zoneId) : undefined
    const sender = document.senderId ? (records.get('parties', document.senderId)?.name ?? null) : null
    const text = records.get('texts', document.id)?.text ?? ''
    const { folder } = chooseFolder({ ...document, sender, text }, foldersOf(server, document.tenantId), zone)
    // The order of the spreads matters: the defaults come first, an earlier filing overrides them,
    // and the new folder and time override both. A document filed before thus keeps its text,
    // fields and missing list; for one without a filing, spreading null adds nothing and the
    // defaults stay.
    const filing = {
      text: 'Ich habe das Dokument eingeordnet.',
      fields: [],
      missing: [],
      ...document.filing,
      folder,
      at: new Date().toISOString(),
    }
    const changes = { folderId: folder?.id ?? null, filing }
    return c.json(describeFiling(server, change(c, document, changes, 'document.filed', 'Eingeordnet')))
  })

  routes.get('/:id/file-token', (c) => {
    const document = find(c)
    // The ticket is bound to this one document and to the kind 'file'; `fileLinkRoutes` checks
    // both.
    const token = tickets.issue({ u: c.var.session.account.id, k: 'file', for: document.id }, FILE_TICKET_MS)
    return c.json({ token })
  })

  routes.get('/:id/file', (c) => sendFile(server, c, find(c)))

  routes.get('/:id/thumb', async (c) => {
    const document = find(c)
    if (isPrivate(document)) throw thumbHidden()
    // Without a thumbMime the disk is not touched, and a failed read becomes null; both end in the
    // same 404. Bytes therefore imply a thumbMime, which the assertion below relies on.
    const bytes = document.thumbMime && (await readFile(files.thumb(document.id)).catch(() => null))
    if (!bytes) throw new Refusal(404, 'thumb_missing', 'Es gibt noch kein Vorschaubild.')
    return c.body(new Uint8Array(bytes), 200, {
      'Content-Type': document.thumbMime!,
      'Cache-Control': 'private, max-age=3600',
    })
  })

  routes.put('/:id/thumb', async (c) => {
    const document = find(c)
    if (isPrivate(document)) throw thumbHidden()
    const mime = c.req.header('Content-Type') ?? ''
    // The header is compared as a whole, so a type followed by parameters is refused too.
    if (mime !== 'image/webp' && mime !== 'image/jpeg') {
      throw new Refusal(415, 'unsupported_type', 'Ein Vorschaubild muss WebP oder JPEG sein.')
    }
    const bytes = Buffer.from(await c.req.arrayBuffer())
    // Exactly 200,000 bytes still pass; 0 and 200,001 are refused.
    if (bytes.length === 0 || bytes.length > THUMB_MAX_BYTES) {
      throw new Refusal(413, 'too_large', 'Das Vorschaubild ist zu groß.')
    }
    // The file is written before the record names its type, so a failed write leaves thumbMime as
    // it was. Thumbnails add nothing to the history.
    await writeFile(files.thumb(document.id), bytes, { mode: 0o600 })
    records.patch('documents', document.id, { thumbMime: mime })
    return c.body(null, 204)
  })

  // Appends one history entry and writes it in the same patch as the changes. The history is taken
  // from the document passed in, so pass it as it currently stands.
  function change(
    c: Context<SignedIn>,
    { id, history }: StoredDocument,
    changes: Partial<StoredDocument>,
    action: string,
    label: string,
  ) {
    const entry = historyEntry(action, label, c.var.session.account)
    return records.patch('documents', id, { ...changes, history: [...history, entry] })!
  }

  return routes
}

export function factRoutes(server: Server) {
  const { records } = server
  const routes = new Hono<SignedIn>()

  routes.patch('/:id', async (c) => {
    const id = c.req.param('id')
    const { tenant, account } = c.var.session
    // A fact has no record of its own, so its document is found by searching those of the tenant;
    // an id from another tenant ends in 404.
    const document = documentsOf(server, tenant.id).find(({ facts }) => facts.some((fact) => fact.id === id))
    if (!document) throw notFound()
    refuseWhileReading(document)
    const typed = (await readInput(c)).text('valueText', { label: 'Der Wert', max: 2000 })
    const facts = document.facts.map((fact) => (fact.id === id ? correctFact(fact, typed) : fact))
    const corrected = facts.find((fact) => fact.id === id)!
    // The document's summary values are worked out again from all facts, so that they follow the
    // correction. The sender is taken out because the document stores the id of a party, not its
    // name.
    const { sender, ...summary } = summarizeFacts(facts)
    records.together(() =>
      records.patch('documents', document.id, {
        facts,
        ...summary,
        senderId: sender ? partyFor(server, tenant.id, sender).id : null,
        history: [
          ...document.history,
          historyEntry('fact.corrected', `${corrected.label} geändert`, account),
        ],
      }),
    )
    return c.json(corrected)
  })

  return routes
}

/** Opens a file by its link alone, for a new tab or a viewer that can send no token. */
export function fileLinkRoutes(server: Server) {
  const routes = new Hono()
  routes.get('/:id/file', async (c, next) => {
    const token = c.req.query('token')
    // Without a token the request passes on to the next matching handler; with one, it is decided
    // here.
    if (!token) return next()
    const ticket = server.tickets.read(token, 'file')
    const document = server.records.get('documents', c.req.param('id'))
    // An unknown document and an unreadable, expired or foreign ticket get the same answer: a
    // ticket for document A does not open B.
    if (!document || ticket?.for !== document.id) throw forbidden('Dieser Link ist abgelaufen.')
    return sendFile(server, c, document)
  })
  return routes
}

function refuseWhileReading({ status }: StoredDocument) {
  if (status === 'processing') {
    throw new Refusal(409, 'processing', 'Ich lese das Dokument noch. Bitte versuche es gleich noch einmal.')
  }
}

/**
 * One sign is enough: a sensitive type, or one of the two data classes.
 */
const isPrivate = ({ docType, dataClass }: StoredDocument) =>
  isSensitiveDocType(docType) || dataClass === 'health' || dataClass === 'personnel'

const thumbHidden = () => new Refusal(403, 'thumb_hidden', 'Dieses Dokument ist vertraulich.')

async function sendFile(server: Server, c: Context, { id, mime, fileName }: StoredDocument) {
  const path = server.files.original(id)
  // Checked before the answer starts, because a stream that fails later can no longer turn the 200
  // into a 404.
  const { size } = await stat(path).catch(() => {
    throw notFound('Die Datei zu diesem Dokument fehlt.')
  })
  // Types that `opensSafely` rejects are offered as a download. The name is percent-encoded as
  // UTF-8, so "Größe.pdf" is sent as "Gr%C3%B6%C3%9Fe.pdf".
  const place = opensSafely(mime) ? 'inline' : 'attachment'
  return c.body(Readable.toWeb(createReadStream(path)) as ReadableStream, 200, {
    'Content-Type': mime,
    'Content-Length': String(size),
    'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(fileName)}`,
    'Cache-Control': 'private, no-cache',
  })
}
