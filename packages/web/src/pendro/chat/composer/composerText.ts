import { LONGEST_QUESTION } from '@/pendro/ask/questionLength'

/* The rules of the composer's text field. */

export const isSendable = (text: string, fileCount: number) =>
  text.length <= LONGEST_QUESTION && (text.trim() !== '' || fileCount > 0)

type Key = Pick<KeyboardEvent, 'key' | 'isComposing' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>

/** A touch keyboard has no other way to a new line, so there a plain Enter stays with the field. */
export function isSendKey(event: Key, isTouch: boolean): boolean {
  if (event.key !== 'Enter' || event.isComposing) return false
  return event.ctrlKey || event.metaKey || !(event.shiftKey || event.altKey || isTouch)
}

/** An "@" or "/" that waits for a choice, and what is typed behind it up to the caret. */
export interface ComposerTrigger {
  kind: '@' | '/'
  query: string
  start: number
  end: number
}

/**
 * The last "@" or "/" that begins a word. Names hold blanks; behind a slash a blank shows that no action was meant, and
 * "45 € /h" or "45,- /h" is a price.
 */
const TRIGGER = /(?<!\S)(?:@(?!\s)|(?<!(?:[\d€-]|Euro|EUR)\s)\/(?=\S*$))((?:(?!\s[@/])[^\r\n]){0,40})$/

export function findTrigger(text: string, caret: number): ComposerTrigger | null {
  const found = TRIGGER.exec(text.slice(0, caret))
  if (!found) return null
  const { 1: query = '', index: start } = found
  return { kind: text[start] as '@' | '/', query, start, end: caret }
}

export interface TextEdit {
  text: string
  caret: number
}

/** Puts `inserted` in place of the trigger and its query, without doubling a blank. */
export function replaceTrigger(text: string, { start, end }: ComposerTrigger, inserted = ''): TextEdit {
  const before = text.slice(0, start) + inserted
  const after = text.slice(end)
  return { text: before + (/\S$/.test(before) ? after : after.replace(/^ /, '')), caret: before.length }
}

/** The text with the quote as a paragraph of its own at the end, and room to go on below it. */
export function appendQuote(text: string, quoted: string): string {
  if (!quoted.trim()) return text
  const lines = quoted.trim().split(/\r\n?|\n/)
  const quote = lines.map((line) => `> ${line}`.trimEnd()).join('\n')
  return `${[text.trimEnd(), quote].filter(Boolean).join('\n\n')}\n\n`
}
