import { companyOf } from '../company/company'
import type { Firm } from '../core/session'
import { newDocument } from '../documents/documents'
import { summarizeFacts } from '../documents/facts'
import { typeOf } from './applyReading'
import { UnreadablePdf } from './pdfReader'
import { readContent, type FileContent } from './readContent'
import { factsOf } from './readFacts'

/** What a file seems to be, before anybody has decided to keep it. */
export interface Impression {
  pages: number
  hasText: boolean
  docType: string
  sender: string | null
  documentDate: string | null
}

const NOTHING: FileContent = { lines: [], pages: [], einvoice: null }

/** Reads a file without keeping a document of it. One that can't be read counts as a page without text. */
export async function skim(
  firm: Firm,
  { path, mime, fileName }: { path: string; mime: string; fileName: string },
): Promise<Impression> {
  const content = await readContent(firm.server, path, mime).catch((error) => {
    if (error instanceof UnreadablePdf) return NOTHING
    throw error
  })
  const blank = newDocument({ title: fileName, fileName, mime, sizeBytes: 0, sha256: '', createdBy: '' })
  const { docType } = typeOf(blank, content)
  const { sender, documentDate } = summarizeFacts(factsOf(blank, docType, content, companyOf(firm)))
  const pages = Math.max(1, content.pages.length)
  return { pages, hasText: content.lines.length > 0, docType, sender, documentDate }
}
