import { appendFile } from 'node:fs/promises'
import { notHere } from '../http/refusal'

/** What the classic ZIP format holds, with room for the lists. */
const FILES_MAX = 65_000
const BYTES_MAX = 3.5 * 2 ** 30

export function refuseOversizedZip(files: readonly { sizeBytes?: number | null }[]) {
  if (
    files.length > FILES_MAX ||
    files.reduce((sum, { sizeBytes }) => sum + (sizeBytes ?? 0), 0) > BYTES_MAX
  ) {
    throw notHere('Die Ablage ist zu groß für einen Export auf diesem Rechner.')
  }
}

/** Holds one file in memory at a time. Papers are packed formats already, so nothing is compressed again. */
export async function openZip(target: string) {
  const { Zip, ZipPassThrough } = await import('fflate')
  const written = { fileCount: 0, totalBytes: 0 }
  const chunks: Uint8Array[] = []
  const zip = new Zip((error, chunk) => {
    if (error) throw error
    chunks.push(chunk)
  })

  async function flush() {
    const bytes = Buffer.concat(chunks.splice(0))
    written.totalBytes += bytes.length
    await appendFile(target, bytes, { mode: 0o600 })
  }

  return {
    async add(name: string, bytes: Uint8Array) {
      const entry = new ZipPassThrough(name)
      zip.add(entry)
      entry.push(bytes, true)
      written.fileCount += 1
      await flush()
    },
    async close() {
      zip.end()
      await flush()
      return written
    },
  }
}

/** A name that every system can unpack, and that stays inside its folder. */
export const safeName = (name: string) =>
  name
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')
    .slice(0, 120)
    .replace(/[. ]+$/, '') || '_'
