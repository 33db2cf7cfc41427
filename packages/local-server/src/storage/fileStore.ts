import { mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const UPLOADS_KEPT_MS = 7 * 24 * 3_600_000

/** Where the bytes lie. Names are ids of the server, never names that came from outside. */
export function openFileStore(folder: string) {
  const place = (room: string) => {
    const path = join(folder, room)
    mkdirSync(path, { recursive: true, mode: 0o700 })
    return (id: string) => join(path, id)
  }
  const uploads = place('uploads')
  for (const name of readdirSync(join(folder, 'uploads'))) {
    if (Date.now() - statSync(uploads(name)).mtimeMs > UPLOADS_KEPT_MS) rmSync(uploads(name))
  }
  return { original: place('files'), thumb: place('thumbs'), upload: uploads }
}

export type FileStore = ReturnType<typeof openFileStore>

/** Writes a whole file or none: on a full disk, a half one would pass for the paper. */
export function writeWhole(path: string, bytes: Uint8Array) {
  const draft = `${path}.new`
  try {
    writeFileSync(draft, bytes, { mode: 0o600 })
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
}
