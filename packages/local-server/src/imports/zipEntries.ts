import { isUtf8 } from 'node:buffer'
import { promisify } from 'node:util'
import { inflateRaw } from 'node:zlib'
import { checkSize } from '../documents/fileTypes'
import { Refusal } from '../http/refusal'

/*
 * A ZIP from outside may lie about its sizes, and the ZIP library goes on unpacking past them. So the table of
 * contents is read here, and each file is unpacked by the platform, which stops at the size that was promised.
 */

const ENTRIES_MAX = 10_000
const UNPACKED_BYTES_MAX = 2 ** 30

const END_MARK = 'PK\x05\x06'
const ENTRY_MARK = 0x02014b50
const STORED = 0
const ENCRYPTED = 1

export interface ZipEntry {
  /** As the ZIP has it: it may hold anything. */
  name: string
  read(): Promise<Buffer>
}

const damaged = () => new Refusal(422, 'damaged_zip', 'Beschädigt oder mit einem Passwort geschützt.')

/** The files of a ZIP, without its folders. */
export function zipEntries(zip: Buffer): ZipEntry[] {
  try {
    return readContents(zip)
  } catch (error) {
    throw error instanceof RangeError ? damaged() : error // an offset pointed outside the file
  }
}

function readContents(zip: Buffer): ZipEntry[] {
  const end = zip.lastIndexOf(END_MARK, undefined, 'latin1')
  if (end < 0) throw damaged()
  const entries: ZipEntry[] = []
  let unpacked = 0
  let at = zip.readUInt32LE(end + 16)
  for (let left = zip.readUInt16LE(end + 10); left > 0; left--) {
    if (zip.readUInt32LE(at) !== ENTRY_MARK) throw damaged()
    const flags = zip.readUInt16LE(at + 8)
    const method = zip.readUInt16LE(at + 10)
    const packedSize = zip.readUInt32LE(at + 20)
    const size = zip.readUInt32LE(at + 24)
    const nameEnd = at + 46 + zip.readUInt16LE(at + 28)
    const header = zip.readUInt32LE(at + 42)
    const start = header + 30 + zip.readUInt16LE(header + 26) + zip.readUInt16LE(header + 28)
    const name = decodeName(zip.subarray(at + 46, nameEnd))
    at = nameEnd + zip.readUInt16LE(at + 30) + zip.readUInt16LE(at + 32)

    unpacked += size
    if (entries.length >= ENTRIES_MAX || unpacked > UNPACKED_BYTES_MAX) {
      throw new Refusal(413, 'too_large', 'Das ZIP enthält zu viel (höchstens 10.000 Dateien und 1 GB).')
    }
    async function read() {
      checkSize(size)
      if (flags & ENCRYPTED) throw damaged()
      const packed = zip.subarray(start, start + packedSize)
      const bytes =
        method === STORED
          ? packed
          : await promisify(inflateRaw)(packed, { maxOutputLength: size }).catch(() => null)
      if (bytes?.length !== size) throw damaged()
      return bytes
    }
    if (!/[\\/]$/.test(name)) entries.push({ name, read })
  }
  return entries
}

const DOS_LETTERS: Record<number, string> = {
  0x81: 'ü',
  0x84: 'ä',
  0x8e: 'Ä',
  0x94: 'ö',
  0x99: 'Ö',
  0x9a: 'Ü',
  0xe1: 'ß',
}

/** Older programs write names in the code page of DOS. */
function decodeName(bytes: Buffer): string {
  if (isUtf8(bytes)) return bytes.toString()
  return Array.from(bytes, (byte) =>
    byte < 0x80 ? String.fromCharCode(byte) : (DOS_LETTERS[byte] ?? '_'),
  ).join('')
}
