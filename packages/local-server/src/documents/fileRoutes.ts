/*
 * Serves a document's original file and its preview image, and takes new previews in. A file is
 * reached in two ways that meet in openFile: with a session, or with a short-lived ticket in the
 * link, from which a session is built first. openFile looks the document up, notes the access and
 * hands over to sendFile, which streams from disk. Previews go their own way and are refused for
 * confidential documents, both when read and when written.
 */
import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { isConfidential } from '@vandrel/shared'
import type { Context } from 'hono'
import type { Server } from '../core/server'
import { sessionOf, type Session } from '../core/session'
import type { Api, OpenApi } from '../core/subject'
import { forbidden, notFound, Refusal } from '../http/refusal'
import { noteAccess } from '../protection/accessLog'
import { documents, findDocument, onlySubmitted, type StoredDocument } from './documents'
import { opensSafely } from './fileTypes'
import { writeWhole } from '../storage/fileStore'
import { versionsOf } from '../uploads/replaceFile'

const FILE_TICKET_MS = 10 * 60_000
const THUMB_MAX_BYTES = 200_000

export function fileRoutes(api: Api, server: Server) {
  const { files, tickets } = server

  api.get('/documents/:id/file', (c) => openFile(c.var.session, c, c.req.param('id')))

  api.get('/documents/:id/file-token', (c) => {
    const { account, tenant } = c.var.session
    const { id } = findReadable(c.var.session, c.req.param('id'))
    // The ticket names the account, the firm and this one document, and runs out after 10 * 60,000
    // ms, ten minutes. The lookup above comes first, so nobody gets a ticket for a document that
    // they can't read themselves.
    return c.json({
      token: tickets.issue({ u: account.id, k: 'file', for: `${tenant.id}/${id}` }, FILE_TICKET_MS),
    })
  })

  api.get('/documents/:id/thumb', async (c) => {
    const { id, thumbMime } = refuseConfidential(findDocument(c.var.session, c.req.param('id')))
    if (!thumbMime) throw new Refusal(404, 'thumb_missing', 'Es gibt noch kein Vorschaubild.')
    const bytes = new Uint8Array(await readFile(files.thumb(id)))
    return c.body(bytes, 200, { 'Content-Type': thumbMime, 'Cache-Control': 'private, no-cache' })
  })

  api.put('/documents/:id/thumb', async (c) => {
    const { id } = refuseConfidential(findDocument(c.var.session, c.req.param('id')))
    const mime = c.req.header('Content-Type') ?? ''
    if (mime !== 'image/webp' && mime !== 'image/jpeg') {
      throw new Refusal(415, 'unsupported_type', 'Ein Vorschaubild muss WebP oder JPEG sein.')
    }
    const bytes = Buffer.from(await c.req.arrayBuffer())
    if (bytes.length === 0 || bytes.length > THUMB_MAX_BYTES) {
      throw new Refusal(413, 'too_large', 'Das Vorschaubild ist zu groß.')
    }
    // The file is written before thumbMime is set, because the GET route takes thumbMime as the
    // sign that there is a preview. If writing throws, the record stays as it was.
    writeWhole(files.thumb(id), bytes)
    documents(c.var.session).patch(id, { thumbMime: mime })
    return c.body(null, 204)
  })
}

/** Opens a file by its link alone, for a new tab or a viewer that can send no token. */
export function fileLinkRoutes(api: OpenApi, server: Server) {
  api.get('/documents/:id/file', async (c, next) => {
    const token = c.req.query('token')
    // Without a token the request goes on to the next handler, as the route with a session has the
    // same path.
    if (!token) return next()
    const ticket = server.tickets.read(token, 'file')
    const [tenantId = '', id] = ticket?.for?.split('/') ?? []
    // A ticket for one document opens no other: its id must equal the one in the path. An
    // unreadable ticket, a different id and an account without a session all end in the same
    // refusal.
    const session = ticket && id === c.req.param('id') && sessionOf(server, tenantId, ticket.u)
    if (!session) throw forbidden('Dieser Link ist abgelaufen.')
    return openFile(session, c, id)
  })
}

const findReadable = (session: Session, id: string | undefined) =>
  onlySubmitted(session, id) ?? findDocument(session, id)

function openFile(session: Session, c: Context, id: string | undefined) {
  const document = findReadable(session, id)
  noteAccess(session, document.id, 'file')
  const isHandedIn = onlySubmitted(session, id) !== undefined
  // Somebody who merely handed the document in gets the first entry of versionsOf, everybody else
  // the document's own file.
  return sendFile(session.server, c, isHandedIn ? versionsOf(session, document)[0]! : document)
}

function refuseConfidential(document: StoredDocument): StoredDocument {
  if (isConfidential(document)) throw new Refusal(403, 'thumb_hidden', 'Dieses Dokument ist vertraulich.')
  return document
}

/** Answers with the file of a document, or of one of its versions. */
export async function sendFile(
  server: Server,
  c: Context,
  { id, mime, fileName }: Pick<StoredDocument, 'id' | 'mime' | 'fileName'>,
) {
  const path = server.files.original(id)
  // Asked before the answer starts, so that a missing file still becomes a clear refusal and
  // doesn't break off a stream whose headers are already out.
  const { size } = await stat(path).catch(() => {
    throw notFound('Die Datei zu diesem Dokument fehlt.')
  })
  const place = opensSafely(mime) ? 'inline' : 'attachment'
  return c.body(Readable.toWeb(createReadStream(path)) as ReadableStream, 200, {
    'Content-Type': mime,
    'Content-Length': String(size),
    'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(fileName)}`,
    'Cache-Control': 'private, no-cache',
  })
}
