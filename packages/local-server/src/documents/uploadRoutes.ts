/*
 * Takes files into the archive by two ways: in pieces that can be resumed, or whole in one
 * multipart form. A resumable upload is announced first, then its pieces are appended to one file
 * on disk, and finishing checks length and hash before the file goes to `takeIn`. The record holds
 * what was announced, while progress is read from the length of the file, so the two can't drift
 * apart. Appending and finishing share a queue per upload, because both depend on that length
 * staying put while they work. The form way writes its own file and joins the same path at
 * `takeIn`.
 */
import { createHash, randomUUID } from 'node:crypto'
import { createReadStream, rmSync } from 'node:fs'
import { appendFile, stat, writeFile } from 'node:fs/promises'
import { Hono, type Context } from 'hono'
import type { SignedIn } from '../accounts/session'
import { readInput } from '../http/input'
import { invalid, notFound, Refusal } from '../http/refusal'
import type { Server } from '../server'
import { describeSummary } from './describeDocument'
import { acceptedType, checkSize } from './fileTypes'
import { takeIn, type Taken } from './intake'

/** A large file on its way; how much of it is there tells its file in the upload folder. */
export interface UploadSession {
  /**
   * Also names the file in the upload folder, through `files.upload(id)`.
   */
  id: string
  tenantId: string
  userId: string
  /**
   * Chosen by the client. Together with tenant and user it finds the upload again after an
   * interruption.
   */
  clientId: string
  fileName: string
  mime: string
  /**
   * The announced length in bytes: appending may not go beyond it, and finishing is refused below
   * it.
   */
  size: number
  /**
   * Null if the client announced no hash; finishing then has nothing to compare the computed one
   * with.
   */
  sha256: string | null
  /** Set once the whole file has become a document. */
  documentId: string | null
}

/**
 * The piece size suggested to the client, 524288 bytes. Larger pieces are accepted up to the limit
 * below.
 */
const CHUNK_BYTES = 512 * 1024
const MAX_CHUNK_BYTES = 8 * 2 ** 20

/** Uploads that continue where they were interrupted. */
export function uploadRoutes(server: Server) {
  const { records, files } = server
  const routes = new Hono<SignedIn>()
  const inOrder = createQueues()

  routes.post('/', async (c) => {
    const input = await readInput(c)
    const { account, tenant } = c.var.session
    const clientId = input.text('clientId', { max: 200 })
    const fileName = cleanName(input.text('fileName', { label: 'Der Dateiname', max: 1000 }))
    const size = Number(input.values.size)
    // A missing size becomes NaN and fails here, as do fractions and negative numbers.
    if (!Number.isSafeInteger(size) || size < 0) throw invalid('size', 'Die Dateigröße ist ungültig.')
    checkSize(size)
    const mime = acceptedType(input.optionalText('mime') ?? '', fileName)
    const sha256 = input.optionalText('sha256')

    // A client that starts again with the same `clientId` gets its earlier upload back, but not
    // one of another user or tenant.
    const known = records.find(
      'uploads',
      (one) => one.clientId === clientId && one.tenantId === tenant.id && one.userId === account.id,
    )
    // The size must match; the hashes count only if both sides have one. Without a known upload
    // this is false, as undefined equals no size.
    const sameFile = known?.size === size && (!sha256 || !known.sha256 || known.sha256 === sha256)
    if (known && !sameFile) forget(known)
    const upload =
      known && sameFile
        ? known
        : records.put('uploads', {
            id: randomUUID(),
            tenantId: tenant.id,
            userId: account.id,
            clientId,
            fileName,
            mime,
            size,
            sha256,
            documentId: null,
          })
    // A new upload has no file yet and reports 0. One that already became a document reports its
    // full size, so no piece is sent again.
    return c.json({ id: upload.id, received: await receivedBytes(upload), chunkSize: CHUNK_BYTES })
  })

  routes.put('/:id', async (c) => {
    // Checks the owner before the body is read. Only the id is kept, as the record may change
    // while this request waits for its turn.
    const { id } = find(c)
    const bytes = await readWholeBody(c)
    // Two tabs may send the same chunk at the same time: one after the other, or bytes would double.
    return inOrder(id, async () => {
      const upload = records.get('uploads', id)
      if (!upload) throw notFound('Dieser Upload ist abgelaufen.')
      const received = await receivedBytes(upload)
      // The piece must start exactly where the file ends. If the piece at offset 524288 is sent
      // twice, the second finds 1048576 bytes, and the 409 tells the client to go on from there.
      if (Number(c.req.query('offset')) !== received) {
        throw new Refusal(409, 'wrong_offset', 'Der Upload geht an einer anderen Stelle weiter.', {
          received,
        })
      }
      if (received + bytes.length > upload.size) {
        throw new Refusal(422, 'too_much', 'Es kam mehr an, als die Datei groß ist.', { received })
      }
      // Creates the file with the first piece; the mode takes effect at that moment.
      await appendFile(files.upload(id), bytes, { mode: 0o600 })
      return c.json({ received: received + bytes.length })
    })
  })

  routes.post('/:id/finish', async (c) => {
    const { id } = find(c)
    const fields = textFields((await readInput(c)).values.fields)
    return inOrder(id, async () => {
      const upload = records.get('uploads', id)
      if (!upload) throw notFound('Dieser Upload ist abgelaufen.')
      const done = upload.documentId ? records.get('documents', upload.documentId) : undefined
      // A repeated finish, say after a lost answer, gets the same document again instead of taking
      // the file in twice.
      if (done) return c.json(uploadAnswer(server, { document: done, duplicate: true }, upload.clientId))

      const received = await receivedBytes(upload)
      if (received < upload.size) {
        throw new Refusal(409, 'incomplete', 'Die Datei ist noch nicht ganz da.', { received })
      }
      const path = files.upload(id)
      const sha256 = await hashFile(path)
      if (upload.sha256 && upload.sha256 !== sha256) {
        // The record stays and the bytes go, so the client can send everything again from 0 under
        // the same id.
        rmSync(path, { force: true })
        throw new Refusal(422, 'damaged', 'Die Datei kam beschädigt an und wird neu gesendet.', {
          received: 0,
        })
      }
      const { fileName, mime, size, clientId } = upload
      const arrival = { path, fileName, mime, sizeBytes: size, sha256, clientId, fields }
      const taken = takeIn(server, c.var.session, arrival)
      // From here on `receivedBytes` answers from the record and no longer looks for the file.
      records.patch('uploads', id, { documentId: taken.document.id })
      return c.json(uploadAnswer(server, taken, clientId), taken.duplicate ? 200 : 201)
    })
  })

  function find(c: Context<SignedIn>): UploadSession {
    const { account, tenant } = c.var.session
    const upload = records.get('uploads', c.req.param('id') ?? '')
    // A missing upload has no `userId` and fails the same comparison, so a foreign id and an
    // unknown one get the same answer.
    if (upload?.userId !== account.id || upload.tenantId !== tenant.id) {
      throw notFound('Dieser Upload ist abgelaufen.')
    }
    return upload
  }

  async function receivedBytes(upload: UploadSession): Promise<number> {
    if (upload.documentId) return upload.size
    return stat(files.upload(upload.id)).then(
      ({ size }) => size,
      () => 0,
    )
  }

  function forget({ id }: UploadSession) {
    rmSync(files.upload(id), { force: true })
    records.remove('uploads', id)
  }

  return routes
}

/** Takes the multipart form of a plain upload or of a filing zone. */
export async function takeForm(server: Server, c: Context<SignedIn>, zoneId?: string) {
  const form = await c.req.parseBody().catch(() => {
    throw new Refusal(
      400,
      'invalid_form',
      'Die Datei kam nicht vollständig an. Bitte versuche es noch einmal.',
    )
  })
  // Whatever else the form holds counts as a field of the document.
  const { file, clientId, ...fields } = form
  if (!(file instanceof File)) throw invalid('file', 'Die Datei fehlt.')
  checkSize(file.size)
  const fileName = cleanName(file.name)
  const mime = acceptedType(file.type, fileName)
  const bytes = Buffer.from(await file.arrayBuffer())
  // A random name of its own: this way has no upload record and can't be resumed.
  const path = server.files.upload(randomUUID())
  await writeFile(path, bytes, { mode: 0o600 })
  const taken = takeIn(server, c.var.session, {
    path,
    fileName,
    mime,
    sizeBytes: bytes.length,
    sha256: createHash('sha256').update(bytes).digest('hex'),
    clientId: typeof clientId === 'string' && clientId ? clientId : null,
    fields: textFields(fields),
    ...(zoneId ? { zoneId } : {}),
  })
  return c.json(
    uploadAnswer(server, taken, typeof clientId === 'string' ? clientId : undefined),
    taken.duplicate ? 200 : 201,
  )
}

function uploadAnswer(server: Server, { document, duplicate }: Taken, clientId?: string) {
  return {
    document: describeSummary(server, document),
    duplicate,
    archive: false,
    ...(clientId ? { clientId } : {}),
  }
}

/** A body cut off by a broken connection must not count as a whole one. */
async function readWholeBody(c: Context): Promise<Buffer> {
  const announced = Number(c.req.header('Content-Length') ?? NaN)
  if (announced > MAX_CHUNK_BYTES) throw new Refusal(413, 'too_large', 'Dieses Stück der Datei ist zu groß.')
  // A failed read becomes an empty body, which then misses the announced length and is refused as
  // cut off.
  const bytes = Buffer.from(await c.req.arrayBuffer().catch(() => new ArrayBuffer(0)))
  if (!Number.isNaN(announced) && bytes.length !== announced) {
    throw new Refusal(400, 'cut_off', 'Die Verbindung wurde unterbrochen.')
  }
  return bytes
}

async function hashFile(path: string): Promise<string> {
  const hash = createHash('sha256')
  // Reads the file in parts, so a large one is never in memory as a whole.
  for await (const part of createReadStream(path)) hash.update(part as Buffer)
  return hash.digest('hex')
}

/** Runs the work on one upload one after the other, and that on different ones side by side. */
function createQueues() {
  const tails = new Map<string, Promise<unknown>>()
  return async function run<Result>(key: string, work: () => Promise<Result>): Promise<Result> {
    // `work` is passed for both outcomes: a piece that was refused must not keep the next from
    // running.
    const turn = (tails.get(key) ?? Promise.resolve()).then(work, work)
    // Set before anything is awaited, so the next caller already queues behind this turn.
    tails.set(key, turn)
    try {
      return await turn
    } finally {
      // If someone has queued up since, the entry is theirs; deleting it would let a third caller
      // run beside them.
      if (tails.get(key) === turn) tails.delete(key)
    }
  }
}

/** Without folders, control characters and the halves of a sign that was cut: those fit into no header. */
const cleanName = (name: string) =>
  name
    .split(/[\\/]/)
    .at(-1)!
    .slice(0, 250)
    .replace(/[\p{Cc}\p{Cs}]/gu, '') || 'upload'

/**
 * Null or undefined gives no fields, and values that aren't text, such as further files, are
 * dropped.
 */
function textFields(values: unknown): Record<string, string> {
  const entries = Object.entries(Object(values) as Record<string, unknown>)
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  )
}
