import { docPlainText } from '@vandrel/shared'
import { SALUTATION_PATTERN } from '../model/constants'

/** The line that greets the recipient, between quotation marks. */
export function greetingOf(content: unknown): string | undefined {
  const line = docPlainText(content)
    .split('\n')
    .find((one) => SALUTATION_PATTERN.test(one.trim()))
  return line && `„${line.trim().replace(/[,!]$/, '')}“`
}
