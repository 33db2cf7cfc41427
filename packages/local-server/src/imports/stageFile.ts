/*
 * Takes an uploaded file, or each file in a ZIP, into a run that is still staging. The path from
 * outside becomes a list of plain names, kept as labels, while the bytes are written under a fresh
 * id. A refusal is noted for that one path and the rest goes on; other errors reach the caller.
 */
import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import type { Session } from '../core/session'
import { acceptedType, checkSize, cleanFileName } from '../documents/fileTypes'
import { Refusal } from '../http/refusal'
import { skim } from '../reading/skim'
import { documentWithFile, sha256Of } from '../uploads/intake'
import { filesOf, imports, skippedFiles, stagedFiles } from './imports'
import { zipEntries } from './zipEntries'

/**
 * A deeper path loses its outermost names, so the file's own name stays.
 */
const DEPTH_MAX = 20
/** What operating systems leave in folders and ZIPs. */
const LITTER = /^(__MACOSX|\.DS_Store|Thumbs\.db|desktop\.ini|\._.*)$/i

/** The names along a path from outside, without the steps that would lead elsewhere. */
const namesAlong = (path: string) =>
  path
    .normalize()
    .split(/[\\/]/)
    .filter((name) => !/^(\.*|[a-z]:)$/i.test(name.trim()))
    .map(cleanFileName)
    .slice(-DEPTH_MAX)

/**
 * Adds a file to a run, or all files of a ZIP. What can't be taken is noted with its reason. After a broken line, a folder
 * is chosen once more: its files count once.
 */
export async function stageUpload(session: Session, runId: string, file: File, path: string) {
  // Asked anew each time, as the run can be started or cancelled while a file is being read.
  const isStaging = () => !session.server.stopped.aborted && imports(session).get(runId)?.status === 'staging'

  async function unlessRefused(names: string[], work: () => Promise<void>) {
    if (names.some((name) => LITTER.test(name))) return
    const skipped = skippedFiles(session)
    const path = names.join('/')
    // An older note for this path goes first: the new attempt may succeed, or fail for another
    // reason.
    for (const { id } of skipped.where('runId', runId).filter((one) => one.path === path)) skipped.remove(id)
    try {
      await work()
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      skipped.add({ runId, path, reason: error.message })
    }
  }

  async function stage(names: string[], givenType: string, read: () => Promise<Buffer>) {
    const fileName = names.at(-1) ?? 'Datei'
    // Before the reading, so that a type that is refused is never unpacked.
    const mime = acceptedType(givenType, fileName)
    const bytes = await read()
    checkSize(bytes.length)
    const id = randomUUID()
    const path = session.server.files.upload(id)
    await writeFile(path, bytes, { mode: 0o600 })
    const impression = await skim(session, { path, mime, fileName })
    const sha256 = sha256Of(bytes)
    const folders = names.slice(0, -1)
    // From here to the put nothing is awaited. Two uploads of the same file at once therefore
    // can't both miss each other.
    const alike = filesOf(session, runId).filter((one) => one.sha256 === sha256)
    const isHere = alike.some((one) => [...one.folders, one.fileName].join('/') === names.join('/'))
    // The bytes are on disk by now and no record will point to them, so they are removed.
    if (isHere || !isStaging()) return rm(path)

    const isDuplicate = alike.length > 0 || !!documentWithFile(session, sha256)
    stagedFiles(session).put({
      id,
      runId,
      folders,
      fileName,
      mime,
      sizeBytes: bytes.length,
      sha256,
      isDuplicate,
      outcome: null,
      ...impression,
    })
  }

  const names = namesAlong(path)
  const bytes = Buffer.from(await file.arrayBuffer())
  await unlessRefused(names, async () => {
    if (!/\.zip$/i.test(file.name)) return stage(names, file.type, async () => bytes)
    for (const { name, read } of zipEntries(bytes)) {
      // The ZIP's own name drops out: “Post/eins.txt” in “Alt/alt.zip” becomes Alt/Post/eins.txt.
      const inner = [...names.slice(0, -1), ...namesAlong(name)]
      if (isStaging()) await unlessRefused(inner, () => stage(inner, '', read))
    }
  })
}
