/*
 * Turns a card into one line with an icon, a text and a route. `cardLink` picks the builder by the
 * card's kind, and the builders read the card's fields through `textOf` and `idsOf`, so that a
 * field of the wrong type counts as empty instead of throwing. `barWidths` stands apart from this
 * and scales numbers for a bar chart.
 */
import type { Card, CardKind } from '@vandrel/shared'
import { path } from '@/api/path'

/** What a card is about, in one line that leads there. */
export interface CardLink {
  icon: string
  text: string
  to: string
}

/**
 * Anything but a string becomes '', which lets callers use `||` and a plain truth test for missing
 * and blank alike.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
/**
 * Drops entries that are no string or are blank, so counts and `ids[0]` rest on usable ids; those
 * kept are not trimmed.
 */
const idsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter((id) => textOf(id)) : [])

/** The title, else how many: "1 Frist", "3 Fristen" */
function titleOrCount({ title, total }: Card, ids: readonly string[], one: string, many: string): string {
  // A numeric `total` wins over the ids listed: 12 with three ids reads "12 Fristen", and 0 reads
  // "0 Fristen".
  const count = typeof total === 'number' ? total : ids.length
  return textOf(title) || `${count} ${count === 1 ? one : many}`
}

const LINKS: Partial<Record<CardKind, (card: Card) => CardLink | undefined>> = {
  documents(card) {
    // The target goes by what is known: a query leads to the search, else the first id to that
    // document, else to the whole "/ablage". The query is encoded, so "Rechnung & Co" stays one
    // parameter.
    const ids = idsOf(card.documentIds)
    const query = textOf(card.query)
    return {
      icon: 'folder-open',
      text: titleOrCount(card, ids, 'Dokument', 'Dokumente'),
      to: query ? `/suche?q=${encodeURIComponent(query)}` : ids[0] ? path`/dokument/${ids[0]}` : '/ablage',
    }
  },
  document: ({ documentId }) => ({
    icon: 'file-lines',
    text: 'Dokument öffnen',
    to: path`/dokument/${textOf(documentId)}`,
  }),
  deadlines: (card) => ({
    icon: 'calendar-check',
    text: titleOrCount(card, idsOf(card.deadlineIds), 'Frist', 'Fristen'),
    to: '/heute',
  }),
  tasks: (card) => ({
    icon: 'list-check',
    text: titleOrCount(card, idsOf(card.taskIds), 'Aufgabe', 'Aufgaben'),
    to: '/heute',
  }),
  case: ({ caseId }) => ({
    icon: 'helmet-safety',
    text: 'Projekt öffnen',
    to: path`/projekte/${textOf(caseId)}`,
  }),
  folder: ({ folderId }) => ({
    icon: 'folder',
    text: 'Ordner öffnen',
    to: `/ablage?folder=${encodeURIComponent(textOf(folderId))}`,
  }),
  draft: ({ editorDocId }) => ({
    icon: 'file-pen',
    text: 'Entwurf öffnen',
    to: path`/dokumente/${textOf(editorDocId)}`,
  }),
  // Without an id there is no form to fill in, so the card gets no link at all.
  form: ({ formId }) =>
    textOf(formId)
      ? { icon: 'clipboard-check', text: 'Formular ausfüllen', to: path`/formulare/${textOf(formId)}` }
      : undefined,
  events: ({ title }) => ({
    icon: 'calendar-days',
    text: textOf(title) || 'Termine ansehen',
    to: '/kalender',
  }),
  mails(card) {
    const count = idsOf(card.messageIds).length
    return {
      icon: 'envelope',
      text: textOf(card.title) || `${count} ${count === 1 ? 'Mail' : 'Mails'}`,
      to: '/postfach',
    }
  },
}

/**
 * Gives `undefined` for a kind without a builder as well, so callers must be ready to show no
 * link.
 */
export const cardLink = (card: Card): CardLink | undefined => LINKS[card.kind]?.(card)

/** The width of a bar in per cent of the largest; two zeros draw two empty bars. */
export function barWidths(values: readonly number[]): number[] {
  // The 0 covers an empty list, for which `Math.max` would give -Infinity; `|| 1` avoids dividing
  // by zero. Signs are dropped: [-50, 200] gives 25 and 100.
  const largest = Math.max(...values.map(Math.abs), 0) || 1
  return values.map((value) => Math.round((Math.abs(value) / largest) * 100))
}
