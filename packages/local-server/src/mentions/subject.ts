import {
  docTypeLabel,
  formatIsoDate,
  initials,
  isMentionKind,
  isRecord,
  MENTION_KIND_LABELS,
  MENTION_SEARCH_LIMITS,
  NO_ACCESS_LABEL,
  normalizeSearchText,
  type MentionKind,
} from '@vandrel/shared'
import type { FoundMentions, MentionItem } from '@vandrel/shared/wire/mentions'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'
import type { Subject } from '../core/subject'
import { deadlines } from '../deadlines/deadlines'
import { documentsOf } from '../documents/documents'
import { folders } from '../folders/folders'
import { groups } from '../groups/groups'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { colleaguesOf } from '../people/colleagues'
import { tasksFor } from '../tasks/tasks'

type Mentionable = Pick<MentionItem, 'id' | 'label' | 'href' | 'hint'>

/** What a person may see of each kind. Of the kinds that are missing here this server keeps nothing. */
const SOURCES: Partial<Record<MentionKind, (session: Session) => Mentionable[]>> = {
  person: (session) =>
    colleaguesOf(session).map(({ account }) => ({ id: account.id, label: account.name, href: '/team' })),
  group: (session) =>
    groups(session)
      .list()
      .map(({ id, name }) => ({ id, label: name, href: '/team' })),
  document: (session) =>
    documentsOf(session).map(({ id, title, docType }) => ({
      id,
      label: title,
      hint: docTypeLabel(docType),
      href: `/dokument/${id}`,
    })),
  project: (session) =>
    cases(session)
      .list()
      .map(({ id, name, number }) => ({ id, label: name, hint: number, href: `/projekte/${id}` })),
  folder: (session) =>
    folders(session)
      .list()
      .map(({ id, name }) => ({ id, label: name, href: `/ablage?folder=${id}` })),
  deadline: (session) =>
    deadlines(session)
      .list()
      .map(({ id, title, dueDate, documentId }) => ({
        id,
        label: title,
        hint: formatIsoDate(dueDate),
        href: placeOf(documentId),
      })),
  task: (session) =>
    tasksFor(session).map(({ id, title, documentId }) => ({ id, label: title, href: placeOf(documentId) })),
}

const placeOf = (documentId: string | null) => (documentId ? `/dokument/${documentId}` : '/heute')

const itemOf = (kind: MentionKind, found: Mentionable): MentionItem => ({
  kind,
  ...found,
  initials: initials(found.label),
  access: true,
})

export default {
  guestsMayWrite: ['/mentions/resolve'],

  routes(api) {
    api.get('/mentions', (c) => {
      const wanted = normalizeSearchText((c.req.query('q') ?? '').slice(0, MENTION_SEARCH_LIMITS.query))
      const kinds = (c.req.query('kinds')?.split(',') ?? Object.keys(SOURCES)).filter(isMentionKind)
      const found = kinds.map((kind): FoundMentions => ({
        kind,
        title: MENTION_KIND_LABELS[kind],
        items: (SOURCES[kind]?.(c.var.session) ?? [])
          .filter(({ label }) => normalizeSearchText(label).includes(wanted))
          .slice(0, MENTION_SEARCH_LIMITS.perKind)
          .map((one) => itemOf(kind, one)),
      }))
      return c.json({ groups: found.filter(({ items }) => items.length > 0) })
    })

    api.post('/mentions/resolve', async (c) => {
      const { refs } = (await readInput(c)).values
      if (!Array.isArray(refs) || refs.length > MENTION_SEARCH_LIMITS.resolveMax)
        throw invalid('refs', 'Die Liste ist ungültig.')
      const items = refs.filter(isRecord).flatMap(({ kind, id }): MentionItem[] => {
        if (!isMentionKind(kind) || typeof id !== 'string') return []
        const found = SOURCES[kind]?.(c.var.session).find((one) => one.id === id)
        return [
          found
            ? itemOf(kind, found)
            : { kind, id, label: NO_ACCESS_LABEL, href: '', initials: '', access: false },
        ]
      })
      return c.json({ items })
    })
  },
} satisfies Subject
