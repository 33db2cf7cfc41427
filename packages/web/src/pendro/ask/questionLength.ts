/*
 * Takes the question limit from chatRoute and words the message naming it.
 */
import { ASK_PREFILL_MAX } from '@/design/widgets/chatRoute'

export const LONGEST_QUESTION = ASK_PREFILL_MAX

export const tooLongText = (length: number) =>
  `Bitte kürzer fassen – höchstens ${LONGEST_QUESTION} Zeichen (${length}).`
