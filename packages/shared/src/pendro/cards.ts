import { isRecord } from '../values/isRecord'

/** The kinds of cards with which the assistant answers. */
export const CARD_KINDS = [
  'briefing',
  'documents',
  'document',
  'capture',
  'deadlines',
  'tasks',
  'confirm',
  'choice',
  'chart',
  'table',
  'form',
  'form_draft',
  'workflow_draft',
  'draft',
  'mail_draft',
  'folder',
  'case',
  'mails',
  'events',
  'notice',
  'suggestions',
  'capabilities',
  'actions',
  'request',
  'open',
  'guide',
  'diagram',
  'compare',
  'plan',
  'absences',
  'risk',
  'conflict_check',
  'workflow_runs',
  'automations',
  'todo_draft',
  'custom',
] as const

export type CardKind = (typeof CARD_KINDS)[number]

/** One card of an answer; the fields of its kind stand beside `id` and `kind`. */
export interface Card {
  id: string
  kind: CardKind
  [field: string]: unknown
}

/** How a request card may offer to supply a document: choose a file, take a photo, pick a filed one. */
export const REQUEST_CARD_SOURCES = ['upload', 'photo', 'pick'] as const

export type RequestCardSource = (typeof REQUEST_CARD_SOURCES)[number]

/** Tells apart the cards made within one millisecond. */
let counter = 0

export function makeCard<Fields extends Readonly<Record<string, unknown>>>(
  kind: CardKind,
  fields: Fields,
): Card & Fields {
  counter = (counter + 1) % 1_000_000
  return { id: `c${Date.now().toString(36)}${counter.toString(36)}`, kind, ...fields }
}

export function isCard(value: unknown): value is Card {
  return (
    isRecord(value) && typeof value.id === 'string' && (CARD_KINDS as readonly unknown[]).includes(value.kind)
  )
}
