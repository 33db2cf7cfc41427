import type { Firm } from '../core/session'
import { newFact, summarizeFacts } from '../documents/facts'
import { classifyText } from './classify'
import { findFacts } from './findFacts'
import { readContent } from './readContent'

/** What a file seems to be, before anybody has decided to keep it. */
export interface Impression {
  pages: number
  hasText: boolean
  docType: string
  sender: string | null
  documentDate: string | null
}

/** Reads a file without making a document of it. One that can't be read counts as a page without text. */
export async function skim(
  firm: Firm,
  file: { path: string; mime: string; fileName: string },
): Promise<Impression> {
  const read = await readContent(firm.server, file.path, file.mime).catch(() => null)
  const { lines = [], pages = [] } = read ?? {}
  const { docType } = classifyText(
    lines.map(({ text }) => text),
    file.fileName,
  )
  const facts = findFacts(docType, lines, firm.tenant.name).map(({ value, ...field }) =>
    newFact(field, value, { confidence: field.confidence, page: null, bbox: null, quote: null }),
  )
  const { sender, documentDate } = summarizeFacts(facts)
  return { pages: Math.max(1, pages.length), hasText: lines.length > 0, docType, sender, documentDate }
}
