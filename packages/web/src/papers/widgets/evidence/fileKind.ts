import type { DocumentDetail } from '@vandrel/shared/wire/documents'

export type FileKind = 'pdf' | 'image' | 'xml' | 'text' | 'unsupported'

type NamedFile = Pick<DocumentDetail, 'mime' | 'fileName'>

/** How a file is shown. The name counts too, since mail programs send much as `application/octet-stream`. */
export function fileKind({ mime, fileName }: NamedFile): FileKind {
  const type = mime.toLowerCase().replace(/;.*/, '').trim()
  if (type === 'application/pdf' || /\.pdf$/i.test(fileName)) return 'pdf'
  if (type.startsWith('image/')) return 'image'
  if (/^(application|text)\/xml$/.test(type) || /\.xml$/i.test(fileName)) return 'xml'
  if (/^text\/plain$|^message\/rfc822$|officedocument/.test(type) || /\.(txt|eml|docx|xlsx)$/i.test(fileName))
    return 'text'
  return 'unsupported'
}

export const isHeic = ({ mime, fileName }: NamedFile) => /hei[cf]/i.test(mime) || /\.hei[cf]$/i.test(fileName)

/** A text or an XML file has no pages that a value's place could be shown on. */
export const hasPages = (file: NamedFile) => ['pdf', 'image'].includes(fileKind(file))
