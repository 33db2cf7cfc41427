import { parseMentions, type MentionRef } from '../text/mentions'
import { firstNameOf, foldForSearch, literalPattern, titledNamesOf } from '../text/words'

/** Addresses the assistant in a message. */
export const ASSISTANT_MENTION = '@vandrel'

/** The names under which a text mentions the assistant. */
export const ASSISTANT_MENTIONS = ['vandrel', 'zandro'] as const

export interface NamedPerson {
  id: string
  name: string
}

/** A piece of a message's text, with at most one of `ref`, `mention` and `href`. */
export interface TeamTextSegment {
  text: string
  ref?: MentionRef
  mention?: 'pendro' | 'me' | 'person'
  href?: string
}

/**
 * People are called by their whole name, their first name or as "Dr. Öztürk", in haste without the dot. Few keyboards have
 * all letters of "Yıldız" and "René".
 */
function labelsOf({ name }: NamedPerson) {
  const titled = titledNamesOf(name)
  const names = [name.trim(), firstNameOf(name), ...titled, ...titled.map((one) => one.replaceAll('.', ''))]
  return [...new Set([...names, ...names.map(foldForSearch)])].filter(Boolean)
}

/** Finds names behind an at sign, the longest first; one inside a word, as in mail addresses, begins none. */
function mentionPattern(labels: readonly string[], tail = '') {
  const names = labels.toSorted((one, other) => other.length - one.length).map(literalPattern)
  return new RegExp(
    `(?<![\\p{L}\\p{N}])@(?:Frau |Herrn? )?(${names.join('|')})(?![\\p{L}\\p{N}])${tail}`,
    'giu',
  )
}

const LINK = /\bhttps?:\/\/[^\s<>"'„“”‚‘’«»]*[^\s<>"'„“”‚‘’«».,;:!?)\]]/gi

/** Cuts a text at the matches of a pattern; what lies between stays as it is. */
function splitAt(
  text: string,
  pattern: RegExp,
  toSegment: (match: RegExpMatchArray) => TeamTextSegment,
  toRest: (text: string) => TeamTextSegment[] = (text) => [{ text }],
): TeamTextSegment[] {
  const segments: TeamTextSegment[] = []
  let end = 0
  for (const match of text.matchAll(pattern)) {
    if (match.index > end) segments.push(...toRest(text.slice(end, match.index)))
    segments.push(toSegment(match))
    end = match.index + match[0].length
  }
  if (end < text.length || end === 0) segments.push(...toRest(text.slice(end)))
  return segments
}

/** Splits a message's text into plain text, references, names and web links. */
export function messageSegments(
  text: string,
  people: readonly NamedPerson[],
  me: string | null | undefined,
): TeamTextSegment[] {
  const kinds = new Map<string, TeamTextSegment['mention']>(
    ASSISTANT_MENTIONS.map((name) => [name, 'pendro']),
  )
  for (const person of people) {
    for (const label of labelsOf(person)) {
      const key = label.toLowerCase()
      if (!kinds.has(key)) kinds.set(key, person.id === me ? 'me' : 'person')
    }
  }
  const names = mentionPattern([...kinds.keys()])
  const toName = ({ 0: written, 1: label = '' }: RegExpMatchArray): TeamTextSegment => ({
    text: written,
    mention: kinds.get(label.toLowerCase()) ?? 'person',
  })

  return parseMentions(text).flatMap((part) =>
    part.ref
      ? [part]
      : // Links first: the address of a profile often holds an at sign and a name.
        splitAt(
          part.text,
          LINK,
          ([href]) => ({ text: href, href }),
          (rest) => splitAt(rest, names, toName),
        ),
  )
}

/** The name being written at the caret, and where its at sign stands. */
export function mentionTrigger(text: string, caret: number): { start: number; query: string } | null {
  const before = text.slice(0, Math.max(0, caret))
  const query = /(?:^|[\s(])@([\p{L}\p{N}._-]{0,30})$/u.exec(before)?.[1]
  return query === undefined ? null : { start: before.length - query.length - 1, query }
}

export const mentionsAssistant = (text: string) => mentionPattern(ASSISTANT_MENTIONS).test(text)

/** The question that is left when nobody is addressed any more. */
export function stripAssistantMention(text: string): string {
  const addressed = mentionPattern(ASSISTANT_MENTIONS, '(?:\\.(?![\\p{L}\\p{N}]))?[,:]?')
  return text.replace(addressed, '').replace(/\s+/g, ' ').trim()
}

/** The members whom a text calls by name, in the members' order. */
export function mentionedMemberIds(text: string, members: readonly NamedPerson[]): string[] {
  const labels = members.flatMap(labelsOf)
  if (labels.length === 0) return []
  const called = new Set(
    Array.from(text.matchAll(mentionPattern(labels)), ([, label]) => label!.toLowerCase()),
  )
  return members
    .filter((member) => labelsOf(member).some((label) => called.has(label.toLowerCase())))
    .map(({ id }) => id)
}
