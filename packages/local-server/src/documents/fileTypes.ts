import { extname } from 'node:path'
import { Refusal } from '../http/refusal'

export const MAX_FILE_BYTES = 50 * 2 ** 20

const BY_EXTENSION: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.bmp': 'image/bmp',
  '.tif': 'image/tiff',
  '.tiff': 'image/tiff',
  '.heic': 'image/heic',
  '.txt': 'text/plain',
  '.csv': 'text/csv',
  '.md': 'text/markdown',
  '.xml': 'application/xml',
  '.eml': 'message/rfc822',
  '.msg': 'application/vnd.ms-outlook',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  '.zip': 'application/zip',
}
const ACCEPTED = new Set([
  ...Object.values(BY_EXTENSION),
  'text/xml',
  'text/html',
  'image/heif',
  'image/svg+xml',
])

/** The media type of an upload; browsers often know none, then the name tells. */
export function acceptedType(mime: string, fileName: string): string {
  const given = mime.toLowerCase().split(';')[0]!.trim()
  const type = ACCEPTED.has(given) ? given : BY_EXTENSION[extname(fileName).toLowerCase()]
  if (!type) throw new Refusal(415, 'unsupported_type', 'Dieses Dateiformat wird nicht unterstützt.')
  return type
}

export function checkSize(bytes: number) {
  if (bytes > MAX_FILE_BYTES) {
    throw new Refusal(413, 'too_large', 'Die Datei ist zu groß (höchstens 50 MB).')
  }
  if (bytes === 0) throw new Refusal(422, 'empty_file', 'Die Datei ist leer.')
}

/** Types that a browser shows without running anything of the file. */
export const opensSafely = (mime: string) =>
  mime === 'application/pdf' ||
  mime === 'text/plain' ||
  (mime.startsWith('image/') && mime !== 'image/svg+xml')

/** Without folders, control characters and the halves of a sign that was cut: those fit into no header. */
export const cleanFileName = (name: string) =>
  name
    .split(/[\\/]/)
    .at(-1)!
    .slice(0, 250)
    .replace(/[\p{Cc}\p{Cs}]/gu, '') || 'upload'
