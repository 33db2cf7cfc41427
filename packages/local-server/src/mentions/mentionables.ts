/*
 * Lists what a person can mention in a text, and turns mentions back into names. Each kind has a
 * function that reads the session's own data and returns id, label, link and a hint to tell equal
 * names apart. Looking up a mention goes through the same lists as offering one, so a name shows
 * up only for somebody who could have picked it. The text itself is parsed and written by the
 * shared helpers.
 */
import {
  docTypeLabel,
  formatComingDay,
  formatIsoDate,
  mentionKey,
  mentionsToPlainText,
  parseMentions,
  todayIso,
  type MentionKind,
  type MentionRef,
} from '@vandrel/shared'
import type { TodayAbsentEntry } from '@vandrel/shared/wire/absences'
import type { MentionItem } from '@vandrel/shared/wire/mentions'
import { absentToday } from '../absences/team'
import { cases, fileNumberOf } from '../cases/cases'
import type { Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { documentsOf } from '../documents/documents'
import { describePlace, folders } from '../folders/folders'
import { groups } from '../groups/groups'
import { items } from '../inventory/items'
import { livePages } from '../notes/pages'
import { colleaguesOf, isKnownTo } from '../people/colleagues'
import { tasksFor } from '../tasks/tasks'

export type Mentionable = Pick<MentionItem, 'id' | 'label' | 'href' | 'hint'>

/** What a person may see of each kind. Of the kinds that are missing here this server keeps nothing. */
export const SOURCES: Partial<Record<MentionKind, (session: Session) => Mentionable[]>> = {
  person(session) {
    // Who mentions somebody on leave counts on an answer.
    const absent = session.role === 'guest' ? [] : absentToday(session)
    // Keyed by user, so that each colleague's absence is one lookup. Whoever is not in the map
    // gets no hint.
    const away = new Map(absent.map((absence) => [absence.userId, absence]))
    return colleaguesOf(session)
      .filter(isKnownTo(session))
      .map(({ account: { id, name } }) => ({ id, label: name, href: '/team', hint: awayText(away.get(id)) }))
  },
  group: (session) =>
    groups(session)
      .list()
      .map(({ id, name }) => ({ id, label: name, href: '/team' })),
  document(session) {
    const projects = cases(session)
    return documentsOf(session).map(({ id, title, docType, caseId }) => ({
      id,
      label: title,
      hint: [docTypeLabel(docType), projects.get(caseId)?.name].filter(Boolean).join(' · '),
      href: `/dokument/${id}`,
    }))
  },
  project: (session) =>
    cases(session)
      .list()
      .map((one) => ({
        id: one.id,
        label: one.name,
        hint: fileNumberOf(one),
        href: `/projekte/${one.id}`,
      })),
  // The last step of the path is the folder itself and is cut off, as the label says it already: a
  // path of A, B, C gives the hint "A › B".
  folder: (session) =>
    folders(session)
      .list()
      .map(({ id, name }) => ({
        id,
        label: name,
        // Each client's file has the same folders.
        hint: describePlace(session, id)?.path.slice(0, -1).join(' › '),
        href: `/ablage?folder=${id}`,
      })),
  deadline: (session) =>
    deadlines(session)
      .list()
      .map(({ id, title, dueDate, documentId }) => ({
        id,
        label: title,
        hint: formatIsoDate(dueDate),
        href: placeOf(documentId),
      })),
  // An untitled page still needs a label that can be read and picked.
  note: (session) =>
    livePages(session).map(({ id, title }) => ({ id, label: title || 'Ohne Titel', href: `/notizen/${id}` })),
  // Items that are no longer active can't be found either, so an older mention of one loses its
  // current name.
  inventory: (session) =>
    items(session)
      .where('status', 'active')
      .map(({ id, name, number }) => ({ id, label: name, hint: number, href: `/inventar/${id}` })),
  task: (session) =>
    tasksFor(session).map(({ id, title, documentId }) => ({ id, label: title, href: placeOf(documentId) })),
}

/** "Urlaub bis 08.01." */
function awayText(absence: TodayAbsentEntry | undefined) {
  const today = todayIso()
  // Somebody who is present has no absence, and the empty object then makes the result undefined.
  const { label, until } = absence ?? {}
  // ISO dates compare as text. An absence that ends today gives the label alone; the date is added
  // only if it lasts beyond today.
  return until && until > today ? `${label} bis ${formatComingDay(until, today)}` : label
}

/**
 * Deadlines and tasks have no page of their own: they open their document, or the day's page if
 * they have none.
 */
const placeOf = (documentId: string | null) => (documentId ? `/dokument/${documentId}` : '/heute')

/**
 * Gives undefined for a kind without a source as well as for an id the person can't see. Each call
 * builds the whole list of that kind.
 */
export const findMentioned = (session: Session, { kind, id }: MentionRef) =>
  SOURCES[kind]?.(session).find((one) => one.id === id)

/**
 * Parts of the text that are no mention have no ref and drop out; the order and repeated mentions
 * stay.
 */
export const mentionsIn = (text: string) => parseMentions(text).flatMap(({ ref }) => ref ?? [])

/** The text with the names of what it mentions, as far as the person may see them. */
export function withMentionedNames(session: Session, text: string): string {
  const labels = new Map<string, string>()
  for (const ref of mentionsIn(text)) {
    const found = findMentioned(session, ref)
    // What can't be found gets no entry, and the shared helper decides how to write it. The key
    // must come from mentionKey, which tells equal ids of different kinds apart.
    if (found) labels.set(mentionKey(ref), found.label)
  }
  return mentionsToPlainText(text, labels)
}
