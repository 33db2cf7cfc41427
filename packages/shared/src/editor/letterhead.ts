import { twoDigits } from '../calendar/calendarDay'
import { recipientText } from './editorKinds'
import { isRecord } from '../values/isRecord'
import { docPlainText, type RichTextNode } from './richText'

/** A longer line says more than the date. */
const DATE_LINE_LENGTH = 60

/**
 * Drafts of the assistant like to begin with recipient, date and subject, which the letterhead shows
 * already. These first lines are dropped, each only when it says the same as the draft's data.
 */
export function stripLetterhead(blocks: readonly RichTextNode[], draft: unknown): readonly RichTextNode[] {
  if (!isRecord(draft) || typeof draft.draftedBy !== 'string') return blocks

  const recipient = fold(recipientText(draft.recipient))
  const date = letterDate(textOf(draft.date))
  const subject = fold(textOf(draft.subject))
  const repetitions = [
    (line: string) => recipient !== '' && fold(line) === recipient,
    (line: string) => date !== null && line.length <= DATE_LINE_LENGTH && letterDate(line) === date,
    (line: string) => subject !== '' && fold(line) === subject,
  ]

  return repetitions.reduce((rest, repeats) => {
    const [first] = rest
    return first?.type === 'paragraph' && repeats(docPlainText(first)) ? skipEmptyLines(rest.slice(1)) : rest
  }, blocks)
}

function skipEmptyLines(blocks: readonly RichTextNode[]): readonly RichTextNode[] {
  const next = blocks.findIndex((block) => block.type !== 'paragraph' || docPlainText(block) !== '')
  return next < 0 ? [] : blocks.slice(next)
}

/** The day on which a letter was written, as "2026-03-05" or at the end of "Berlin, 5.3.2026". */
function letterDate(text: string): string | null {
  const line = text.trim()
  const [iso] = /^\d{4}-\d{2}-\d{2}/.exec(line) ?? []
  if (iso) return iso

  const written = /(?:^|[\s,])(\d{1,2})\.(\d{1,2})\.(\d{4})$/.exec(line)
  // "Ihre Anfrage vom 5.3.2026" speaks of something else that day.
  if (!written || /(?:^|\s)(?:vom|zum|bis|ab|seit)\s*$/i.test(line.slice(0, written.index))) return null
  const [, day, month, year] = written
  return `${year}-${twoDigits(Number(month))}-${twoDigits(Number(day))}`
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** Line breaks and capitals make no difference. */
function fold(text: string): string {
  return text.replace(/\s+/g, ' ').trim().toLowerCase()
}
