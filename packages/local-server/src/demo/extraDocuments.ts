/*
 * Fills an archive with copies of filed papers, spread over about ten years, to measure with. Each
 * copy gets its own row, text and fact ids, while its files are hard links to the pattern's and
 * take no further space for content.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, linkSync } from 'node:fs'
import { addDays, isConfidential } from '@vandrel/shared'
import { together, type Firm } from '../core/session'
import { documents, texts } from '../documents/documents'
import { inboxOf } from '../folders/folders'

const SPAN_DAYS = 3650

/** A large archive to measure with: older copies of the demo papers, which share their files. */
export function addExtraDocuments(firm: Firm, count: number) {
  const { files } = firm.server
  const inbox = inboxOf(firm)
  const patterns = documents(firm).list(
    (one) =>
      one.status === 'filed' &&
      one.folderId !== inbox.id &&
      !isConfidential(one) &&
      existsSync(files.thumb(one.id)), // a table or a text has none
  )
  together(firm, () => {
    for (let at = 0; at < count; at += 1) {
      // Goes round the patterns in turn; with a count above zero at least one must exist.
      const pattern = patterns[at % patterns.length]!
      const id = randomUUID()
      // With 120 copies, number 0 lies 30 days before its pattern and number 60 lies 1855 days
      // before.
      const day = addDays(pattern.createdAt.slice(0, 10), -30 - Math.floor((at * SPAN_DAYS) / count))
      linkSync(files.original(pattern.id), files.original(id))
      linkSync(files.thumb(pattern.id), files.thumb(id))
      texts(firm).put({ ...texts(firm).require(pattern.id), id })
      documents(firm).put({
        ...pattern,
        id,
        title: `${pattern.title} (${at + 1})`,
        documentDate: day,
        createdAt: `${day}${pattern.createdAt.slice(10)}`,
        zoneId: null,
        facts: pattern.facts.map((fact) => ({ ...fact, id: randomUUID() })),
        history: [],
      })
    }
  })
}
