import {
  formatMention,
  literalPattern,
  mentionKey,
  mentionsToPlainText,
  parseMentions,
  type MentionRef,
} from '@vandrel/shared'
import type { MentionItem } from '@vandrel/shared/wire/mentions'

/** An at sign that waits for a name, and what is typed behind it. */
export interface MentionTrigger {
  start: number
  query: string
}

export interface PickedMention {
  /** As it was written into the text. */
  label: string
  ref: MentionRef
}

const LONGEST_QUERY = 40

/** The mention being written at the caret. An at sign inside a word, as in mail addresses, begins none. */
export function findMentionTrigger(
  text: string,
  caret: number,
  longestQuery = LONGEST_QUERY,
): MentionTrigger | null {
  const before = text.slice(0, Math.max(0, caret))
  const start = before.lastIndexOf('@')
  if (start < 0 || before.length - start > longestQuery + 1) return null
  const query = before.slice(start + 1)
  if (/[\r\n]/.test(query) || /^\s|\s\s$/.test(query)) return null
  return start === 0 || /[\s(]/.test(before[start - 1]!) ? { start, query } : null
}

/** Writes the label in place of the query. One blank follows it, and the next line stays the next line. */
export function insertMention(text: string, { start }: MentionTrigger, caret: number, label: string) {
  const written = `${text.slice(0, start)}@${label} `
  return { text: written + text.slice(caret).replace(/^[ \t]+/, ''), caret: written.length }
}

/** Those whose label still stands in the text. */
export const mentionsIn = (text: string, picked: readonly PickedMention[]) =>
  picked.filter(({ label }) => text.includes(`@${label}`))

/** Beside others of the same name, a thing is written with what tells them apart, at least with a number. */
export function ownLabel(
  { id, label, hint }: { id: string; label: string; hint?: string | null },
  beside: readonly PickedMention[],
) {
  const isFree = (name: string) => !beside.some((other) => other.label === name && other.ref.id !== id)
  const numbered = beside.map((_other, at) => `${label} (${at + 2})`)
  return [label, ...(hint ? [`${label} (${hint})`] : []), ...numbered].find(isFree)!
}

/** Turns the picked labels that still stand in the text into references. */
export function encodeMentions(text: string, picked: readonly PickedMention[]): string {
  return picked
    .filter(({ label }) => label)
    .toSorted((a, b) => b.label.length - a.label.length) // "Angebot Dach" before "Angebot"
    .reduce((encoded, { label, ref }) => {
      const written = new RegExp(`(^|[\\s(])@${literalPattern(label)}(?![\\p{L}\\p{N}_])`, 'gu')
      return encoded.replace(written, (_all, lead: string) => lead + formatMention(ref))
    }, text)
}

/** A sent text as it was typed, to be encoded again. References without a known name stay as they are. */
export function decodeMentions(
  text: string,
  labels: ReadonlyMap<string, { label: string; hint?: string | null }>,
) {
  const picked: PickedMention[] = []
  const typed = parseMentions(text).map((segment) => {
    const item = segment.ref && labels.get(mentionKey(segment.ref))
    if (!item?.label) return segment.text
    const label = ownLabel({ ...item, id: segment.ref!.id }, picked)
    picked.push({ label, ref: segment.ref! })
    return `@${label}`
  })
  const decoded = { text: typed.join(''), picked }
  return encodeMentions(decoded.text, picked) === text ? decoded : { text, picked: [] }
}

/** The text for places without chips. Things that aren't known, or not for the user's eyes, are called by their kind. */
export function textWithNames(
  text: string | null | undefined,
  items: ReadonlyMap<string, Pick<MentionItem, 'label' | 'access'>>,
): string {
  const names = new Map<string, string>()
  for (const { ref } of parseMentions(text)) {
    const key = ref ? mentionKey(ref) : ''
    const item = items.get(key)
    if (item?.access) names.set(key, item.label)
  }
  return mentionsToPlainText(text, names)
}
