import { docPlainText } from '@vandrel/shared'
import type { NoteText } from '../sync/noteOps'

const linesOf = ({ title, content }: NoteText) => [title, ...docPlainText(content).split('\n')]

/** The lines that don't stand in the text, not even with more words in them. */
export function missingIn(text: NoteText, lines: readonly string[]) {
  const words = linesOf(text).join('\n')
  return lines.filter((line) => !words.includes(line))
}

/** What is new in a text. */
export const linesAdded = (text: NoteText, writtenOn: NoteText) => missingIn(writtenOn, linesOf(text))

export const linesLeft = (text: NoteText, lines: readonly string[]) => {
  const missing = missingIn(text, lines)
  return lines.filter((line) => !missing.includes(line))
}
