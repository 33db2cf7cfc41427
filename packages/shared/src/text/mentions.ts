import { UUID_SOURCE } from '../values/uuid'

/** What a text can refer to. */
export const MENTION_KINDS = [
  'person',
  'group',
  'document',
  'project',
  'folder',
  'deadline',
  'task',
  'note',
  'workflow',
  'form',
  'contact',
  'event',
  'inventory',
] as const

export type MentionKind = (typeof MENTION_KINDS)[number]

export const MENTION_KIND_LABELS: Readonly<Record<MentionKind, string>> = {
  person: 'Person',
  group: 'Gruppe',
  document: 'Dokument',
  project: 'Projekt',
  folder: 'Ordner',
  deadline: 'Frist',
  task: 'Aufgabe',
  note: 'Notiz',
  workflow: 'Ablauf',
  form: 'Formular',
  contact: 'Kontakt',
  event: 'Termin',
  inventory: 'Inventar',
}

export const MENTION_KIND_ICONS = {
  person: 'user',
  group: 'users',
  document: 'file-lines',
  project: 'folder-open',
  folder: 'folder',
  deadline: 'hourglass-half',
  task: 'square-check',
  note: 'note-sticky',
  workflow: 'diagram-project',
  form: 'list-check',
  contact: 'address-book',
  event: 'calendar-days',
  inventory: 'boxes-stacked',
} as const satisfies Record<MentionKind, string>

/** Stands for a thing that the reader may not see. */
export const NO_ACCESS_LABEL = 'kein Zugriff'

export const MENTION_SEARCH_LIMITS = {
  /** Longest search text, in characters. */
  query: 80,
  /** Hits per kind in one answer. */
  perKind: 5,
  /** References resolved in one request. */
  resolveMax: 100,
} as const

export interface MentionRef {
  kind: MentionKind
  /** A UUID in lower case. */
  id: string
}

/** A piece of a text as it is written there; with `ref` when it refers to something. */
export interface MentionSegment {
  text: string
  ref?: MentionRef
}

/** One reference inside a text: `@[document:0b9f…]`. */
export const MENTION_PATTERN = new RegExp(`@\\[([a-z]+):(${UUID_SOURCE})\\]`)

export function isMentionKind(value: unknown): value is MentionKind {
  return (MENTION_KINDS as readonly unknown[]).includes(value)
}

export function formatMention(ref: MentionRef): string {
  return `@[${mentionKey(ref)}]`
}

/** The key under which labels of references are kept. */
export function mentionKey({ kind, id }: MentionRef): string {
  return `${kind}:${id.toLowerCase()}`
}

export function parseMentions(text: string | null | undefined): MentionSegment[] {
  if (typeof text !== 'string') return []
  const segments: MentionSegment[] = []
  let end = 0
  // A new global pattern for every text: a shared one would remember where it stopped.
  for (const { 0: token, 1: kind, 2: id = '', index } of text.matchAll(new RegExp(MENTION_PATTERN, 'g'))) {
    if (!isMentionKind(kind)) continue
    if (index > end) segments.push({ text: text.slice(end, index) })
    segments.push({ text: token, ref: { kind, id: id.toLowerCase() } })
    end = index + token.length
  }
  if (end < text.length) segments.push({ text: text.slice(end) })
  return segments
}

/** The text as people read it, with the label of each thing, or of its kind, behind the at sign. */
export function mentionsToPlainText(
  text: string | null | undefined,
  labels?: ReadonlyMap<string, string>,
): string {
  return parseMentions(text)
    .map(({ text, ref }) =>
      ref ? `@${labels?.get(mentionKey(ref)) ?? MENTION_KIND_LABELS[ref.kind]}` : text,
    )
    .join('')
}
