/*
 * Searches the text of delivery notes and invoices for recalled batch numbers and adds earlier
 * recall cases that name one of them. Each wanted batch becomes one pattern, used on both the
 * papers and the recorded cases. A product number never filters the hits; it is only noted where a
 * hit's text contains it too.
 */
import { literalPattern } from '@vandrel/shared'
import type { RecallHit, RecallReport } from '@vandrel/shared/wire/pharmacy'
import type { Session } from '../core/session'
import { counts, documentsOf, textOf } from '../documents/documents'
import { holds, recallCases } from './logs'

const SUPPLY_PAPERS = ['lieferschein', 'rechnung']
const AROUND = 60

/** Finds recalled batches in the papers of what was delivered. */
export function findBatches(session: Session, wanted: readonly string[], pzn: string): RecallReport {
  const patterns = wanted.map((batch) => ({ batch, pattern: wholeWord(batch) }))
  const hits = documentsOf(session).flatMap((document): RecallHit[] => {
    if (!SUPPLY_PAPERS.includes(document.docType) || !counts(document)) return []
    const text = textOf(session, document)
    const found = patterns.filter(({ pattern }) => pattern.test(text))
    if (found.length === 0) return []
    const at = text.search(found[0]!.pattern)
    // The excerpt is built around the first wanted batch that was found, with up to 60 characters
    // on either side, cut off at the edges of the text.
    const [start, end] = [Math.max(0, at - AROUND), at + found[0]!.batch.length + AROUND]
    return [
      {
        documentId: document.id,
        title: document.title,
        date: document.documentDate,
        charges: found.map(({ batch }) => batch),
        pzn: pzn && wholeWord(pzn).test(text) ? pzn : null,
        snippet: `${start > 0 ? '… ' : ''}${text.slice(start, end).replace(/\s+/g, ' ').trim()}${end < text.length ? ' …' : ''}`,
      },
    ]
  })
  return {
    pzn,
    pznValid: !pzn || hasCheckDigit(pzn),
    hits,
    earlier: recallCases(session)
      .list((one) => holds(session, one) && patterns.some(({ pattern }) => pattern.test(one.batches)))
      .map(({ date, article, done }) => ({ date, artikel: article, erledigt: done })),
    hinweis: 'Ich finde nur, was auf den Belegen lesbar ist. Prüf auch den Bestand im Regal.',
  }
}

/** A blank in it may be missing on the paper. */
function wholeWord(text: string) {
  const wanted = text.trim().split(/\s+/).map(literalPattern).join('\\s*')
  // Letters and digits on either side rule out a match inside a longer number. Without the g flag,
  // test keeps no position, so one pattern can be used on many texts.
  return new RegExp(`(?<![\\p{L}\\p{N}])${wanted}(?![\\p{L}\\p{N}])`, 'iu')
}

/** The last of eight digits is the sum of the others, each times its place, modulo 11. */
export function hasCheckDigit(pzn: string): boolean {
  const digits = [...pzn.replace(/\D/g, '').padStart(8, '0')].map(Number)
  // For 02013219 the sum is 0 + 4 + 0 + 4 + 15 + 12 + 7 = 42, and 42 modulo 11 is 9, the last
  // digit.
  const sum = digits.slice(0, 7).reduce((total, digit, at) => total + digit * (at + 1), 0)
  // A remainder of 10 equals no single digit, so such a number is never valid.
  return digits.length === 8 && sum % 11 === digits[7]
}
