/*
 * Takes uploads over HTTP, either whole in one form or in chunks that can resume. A chunked upload
 * is begun with a name, a size and perhaps a digest, grows by appended chunks, and on finish goes
 * through `takeIn` to become a document. Its row holds no progress: the length of the file on disk
 * tells that, so it outlives a restart. Chunks and finish of one upload share a queue, because
 * each measures that file first and acts on it afterwards.
 */
import { createHash } from 'node:crypto'
import { createReadStream, rmSync } from 'node:fs'
import { appendFile, stat } from 'node:fs/promises'
import type { Context } from 'hono'
import type { UploadSession } from '@vandrel/shared/wire/documents'
import { userTable, wholeFirm } from '../core/session'
import type { Subject } from '../core/subject'
import { documents } from '../documents/documents'
import { acceptedType, checkSize, cleanFileName } from '../documents/fileTypes'
import { readInput } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { takeIn } from './intake'
import { takeForm, textFields, uploadAnswer } from './uploadForm'

/** A large file on its way; how much of it is there tells its file in the upload folder. */
interface StoredUpload {
  id: string
  clientId: string
  fileName: string
  mime: string
  size: number
  sha256: string | null
  /** Set once the whole file has become a document. */
  documentId: string | null
}

/**
 * Only a proposal to the client: a chunk may have any size up to the limit below. A file of 5 MiB
 * and 17 bytes goes in ten whole chunks and one of 17 bytes.
 */
const CHUNK_BYTES = 512 * 1024
const MAX_CHUNK_BYTES = 8 * 2 ** 20

const uploads = userTable<StoredUpload>('uploads', { missing: 'Dieser Upload ist abgelaufen.' })

/** Plain uploads, and those that continue where they were interrupted. */
export default {
  routes(api, { files }) {
    const inOrder = createQueues()

    api.post('/documents', (c) => takeForm(c))

    api.post('/uploads', async (c) => {
      const input = await readInput(c)
      const clientId = input.text('clientId', { max: 200 })
      const fileName = cleanFileName(input.text('fileName', { label: 'Der Dateiname', max: 1000 }))
      const size = Number(input.values.size)
      if (!Number.isSafeInteger(size) || size < 0) throw invalid('size', 'Die Dateigröße ist ungültig.')
      checkSize(size)
      const mime = acceptedType(input.optionalText('mime') ?? '', fileName)
      const sha256 = input.optionalText('sha256')

      const rows = uploads(c.var.session)
      const [known] = rows.where('clientId', clientId)
      // Digests are compared only where both sides name one; otherwise the equal size decides.
      const sameFile = known?.size === size && (!sha256 || !known.sha256 || known.sha256 === sha256)
      // The same capture now brings another file. The old bytes must go, or progress would be
      // counted from them.
      if (known && !sameFile) {
        rmSync(files.upload(known.id), { force: true })
        rows.remove(known.id)
      }
      const upload =
        known && sameFile ? known : rows.add({ clientId, fileName, mime, size, sha256, documentId: null })
      return c.json({
        id: upload.id,
        received: await receivedBytes(upload),
        chunkSize: CHUNK_BYTES,
      } satisfies UploadSession)
    })

    api.put('/uploads/:id', async (c) => {
      const { id } = uploads(c.var.session).require(c.req.param('id'))
      const bytes = await readWholeBody(c)
      // Two tabs may send the same chunk at the same time: one after the other, or bytes would double.
      return inOrder(id, async () => {
        // Fetched again inside the queue: while this chunk waited, a finish may have set
        // `documentId`, or a new start may have removed the row.
        const upload = uploads(c.var.session).require(id)
        const received = await receivedBytes(upload)
        // Of two equal chunks sent for offset 524288, the first makes the file 1048576 long, so
        // the second is refused and told where to go on. A missing offset becomes NaN, which
        // equals no length.
        if (Number(c.req.query('offset')) !== received) {
          throw new Refusal(409, 'wrong_offset', 'Der Upload geht an einer anderen Stelle weiter.', {
            received,
          })
        }
        if (received + bytes.length > upload.size) {
          throw new Refusal(422, 'too_much', 'Es kam mehr an, als die Datei groß ist.', { received })
        }
        await appendFile(files.upload(id), bytes, { mode: 0o600 })
        return c.json({ received: received + bytes.length })
      })
    })

    api.post('/uploads/:id/finish', async (c) => {
      const { id } = uploads(c.var.session).require(c.req.param('id'))
      const fields = textFields((await readInput(c)).values.fields)
      return inOrder(id, async () => {
        const upload = uploads(c.var.session).require(id)
        const done = documents(wholeFirm(c.var.session)).get(upload.documentId)
        // A finish whose answer was lost comes again: it gets the same document without a second
        // `takeIn`. A document with another `clientId` was there before this upload, which makes
        // it a duplicate.
        if (done) {
          const duplicate = done.clientId !== upload.clientId
          return c.json(uploadAnswer(c.var.session, { document: done, duplicate }, upload.clientId))
        }

        const received = await receivedBytes(upload)
        if (received < upload.size) {
          throw new Refusal(409, 'incomplete', 'Die Datei ist noch nicht ganz da.', { received })
        }
        const path = files.upload(id)
        const sha256 = await hashFile(path)
        // The row stays and only the bytes go, so the client can start again at offset 0 under the
        // same id.
        if (upload.sha256 && upload.sha256 !== sha256) {
          rmSync(path, { force: true })
          throw new Refusal(422, 'damaged', 'Die Datei kam beschädigt an und wird neu gesendet.', {
            received: 0,
          })
        }
        const { fileName, mime, size, clientId } = upload
        const arrival = { path, fileName, mime, sizeBytes: size, sha256, clientId, fields }
        const taken = takeIn(c.var.session, arrival)
        // `takeIn` has moved or deleted the file by now. From here on `documentId` tells
        // `receivedBytes` that all of it came; without it the length would read as 0.
        uploads(c.var.session).patch(id, { documentId: taken.document.id })
        return c.json(uploadAnswer(c.var.session, taken, clientId), taken.duplicate ? 200 : 201)
      })
    })

    async function receivedBytes(upload: StoredUpload): Promise<number> {
      if (upload.documentId) return upload.size
      return stat(files.upload(upload.id)).then(
        ({ size }) => size,
        () => 0,
      )
    }
  },
} satisfies Subject

/** A body cut off by a broken connection must not count as a whole one. */
async function readWholeBody(c: Context): Promise<Buffer> {
  const announced = Number(c.req.header('Content-Length') ?? NaN)
  if (announced > MAX_CHUNK_BYTES) throw new Refusal(413, 'too_large', 'Dieses Stück der Datei ist zu groß.')
  const bytes = Buffer.from(await c.req.arrayBuffer().catch(() => new ArrayBuffer(0)))
  // A read that fails counts as empty above and is caught here: 524288 bytes announced and 0 read
  // give `cut_off`, and nothing is appended.
  if (!Number.isNaN(announced) && bytes.length !== announced) {
    throw new Refusal(400, 'cut_off', 'Die Verbindung wurde unterbrochen.')
  }
  return bytes
}

async function hashFile(path: string): Promise<string> {
  const hash = createHash('sha256')
  for await (const part of createReadStream(path)) hash.update(part as Buffer)
  return hash.digest('hex')
}

/** Runs the work on one upload one after the other, and that on different ones side by side. */
function createQueues() {
  const tails = new Map<string, Promise<unknown>>()
  return async function run<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    // Passed for both outcomes, so that a refused chunk doesn't keep the next one from its turn.
    const turn = (tails.get(key) ?? Promise.resolve()).then(work, work)
    tails.set(key, turn)
    try {
      return await turn
    } finally {
      // Only the last in line clears the entry. If an earlier one did, a newcomer would start
      // beside the work that still waits.
      if (tails.get(key) === turn) tails.delete(key)
    }
  }
}
