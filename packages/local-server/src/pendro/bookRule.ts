/*
 * Answers a question about the Fristenbuch with a list of open deadlines. It gives null without
 * that word, and words it can't place lead to a reply about them instead of a list that ignores
 * them. What remains narrows the list to today or to the project asked in, and the lines and
 * sources are made from the same items.
 */
import { formatIsoDate } from '@vandrel/shared'
import { deadlines } from '../deadlines/deadlines'
import { listDeadlines } from '../law/deadlineBook'
import { bullets, counted, inScope, paragraphs, plain, sourcesOf, type Rule } from './answer'
import { notAllUnderstood, unknownWords } from './narrowing'

/**
 * A further word that the rule should accept has to be added here, or the question ends at
 * `notAllUnderstood`.
 */
const OWN_WORDS = /fristenbuch|heute|notfristen|vorfristen|ungeprueftes|zuerst|dann|akte/

/** "Zeig das Fristenbuch für heute": what can't be extended comes first. */
export const showDeadlineBook: Rule = (request) => {
  const { session, sentence, words, scope } = request
  if (!/\bfristenbuch\b/.test(words)) return null
  const unknown = unknownWords(sentence, OWN_WORDS)
  if (unknown.length > 0) return notAllUnderstood(unknown)

  const isForToday = /\bheute\b/.test(words)
  // Only a project narrows the book. Asked in a folder, the whole book is listed, and the text
  // names no place.
  const caseId = scope?.caseId ?? undefined
  // The sort is stable: each Notfrist moves to the front, and within both groups the order of
  // `listDeadlines` stays.
  const items = listDeadlines(session, isForToday ? 'heute' : 'offen', caseId).items.toSorted(
    (one, other) => Number(!!other.legal?.notfrist) - Number(!!one.legal?.notfrist),
  )
  const lines = items.map(({ deadline, legal, case: file, needs }) => {
    // Marks that don't apply are false or undefined here and are filtered out below, together with
    // a missing file.
    const marks = [
      legal?.notfrist && 'Notfrist',
      needs.includes('vorfrist_heute') && 'Vorfrist heute',
      needs.includes('ueberfaellig') && 'überfällig',
      needs.includes('pruefen') && 'ungeprüft',
    ]
    const details = [file && plain(file.name), ...marks].filter(Boolean)
    return `**${formatIsoDate(deadline.dueDate)}** ${[plain(deadline.title), ...details].join(' · ')}`
  })
  const count = counted(items.length, 'offene Frist', 'offene Fristen')
  return {
    sources: sourcesOf(items.flatMap(({ deadline }) => deadlines(session).get(deadline.id) ?? [])),
    step: { tool: 'list_work', label: 'Fristenbuch durchgesehen' },
    text: paragraphs(
      `Im Fristenbuch${caseId ? inScope(request) : ''}${isForToday ? ' für heute' : ''}: ${items.length > 0 ? count : 'keine offene Frist'}.`,
      bullets(lines),
    ),
  }
}
