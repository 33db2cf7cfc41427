import { readFile } from 'node:fs/promises'
import { decodeXml, formatIsoDate, todayIso } from '@vandrel/shared'
import { perServer, type Server } from '../core/server'
import type { StoredDocument } from '../documents/documents'
import { runFileTool } from '../fileTools/runFileTool'

const PDF = 'application/pdf'
const PLAIN_TEXT = 'text/plain'

/** What a browser is given to show a file of this type; null when it could not show it. */
export function previewType(mime: string): string | null {
  if (mime === PDF || /^image\/(png|jpeg|gif|webp|bmp)$/.test(mime)) return mime
  // HTML and XML too are shown as the text they are: as a page they would run in our origin.
  return /^text\/|^application\/xml$/.test(mime) ? PLAIN_TEXT : null
}

/** The type of what `previewOf` gives. */
export const shownType = ({ mime }: StoredDocument) => previewType(mime) ?? PLAIN_TEXT

export const takesWatermark = ({ mime }: StoredDocument) => mime === PDF

/** Marking a long PDF takes a while, and whoever has the link may ask for it as often as they like. */
const markedCopiesOf = perServer(() => new Map<string, Promise<Uint8Array<ArrayBuffer>>>())
const MARKED_COPIES_KEPT = 4

const originalOf = async ({ files }: Server, { id }: StoredDocument) =>
  new Uint8Array(await readFile(files.original(id)))

/** The file for somebody outside; a PDF carries `markedFor` and the day on every page. */
export async function outwardBytes(server: Server, document: StoredDocument, markedFor: string | null) {
  if (!markedFor || !takesWatermark(document)) return originalOf(server, document)
  const words = `${markedFor} · ${formatIsoDate(todayIso())}`
  const key = `${document.id} ${document.sha256} ${words}`
  const copies = markedCopiesOf(server)
  const copy = copies.get(key) ?? markedCopy(server, document, words)
  copies.set(key, copy)
  if (copies.size > MARKED_COPIES_KEPT) copies.delete(copies.keys().next().value!)
  return copy.catch((error: unknown) => {
    copies.delete(key)
    throw error
  })
}

async function markedCopy(server: Server, document: StoredDocument, words: string) {
  const original = await originalOf(server, document)
  return new Uint8Array(await runFileTool(server, 'watermarkPdf', original, words))
}

export async function previewOf(server: Server, document: StoredDocument, markedFor: string | null) {
  const type = previewType(document.mime)
  if (!type) return 'Für diese Datei gibt es keine Vorschau. Du kannst sie herunterladen.'
  const bytes = await outwardBytes(server, document, markedFor)
  return type === PLAIN_TEXT ? decodeXml(bytes) : bytes
}
