/*
 * Finds the first line of a document that reads as a salutation and not as a farewell, clips it to
 * LONGEST and drops a final comma or exclamation mark; without one it gives undefined.
 */
import { clipText, docPlainText } from '@vandrel/shared'
import { SALUTATION_PATTERN } from '../model/constants'

const FAREWELL = /gr(ü|ue)(ß|ss)/i
const LONGEST = 60

/** The line that greets the recipient, between quotation marks. */
export function greetingOf(content: unknown): string | undefined {
  const line = docPlainText(content)
    .split('\n')
    .find((one) => SALUTATION_PATTERN.test(one.trim()) && !FAREWELL.test(one))
  return line && `„${clipText(line, LONGEST).replace(/[,!]$/, '')}“`
}
