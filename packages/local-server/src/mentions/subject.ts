/*
 * Answers two questions about mentions: what matches the typed words, and what given references
 * point to. Both read with the caller's session and shape their hits with `itemOf`. The search
 * drops kinds without a hit, whereas resolving keeps a reference that it can't find and marks it
 * as not accessible.
 */
import {
  initials,
  isMentionKind,
  isRecord,
  listSearch,
  MENTION_KIND_LABELS,
  MENTION_SEARCH_LIMITS,
  NO_ACCESS_LABEL,
  searchableText,
  type MentionKind,
} from '@vandrel/shared'
import type { FoundMentions, MentionItem } from '@vandrel/shared/wire/mentions'
import type { Subject } from '../core/subject'
import { readInput } from '../http/input'
import { invalid } from '../http/refusal'
import { findMentioned, SOURCES, type Mentionable } from './mentionables'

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
      const isMeant = listSearch((c.req.query('q') ?? '').slice(0, MENTION_SEARCH_LIMITS.query))
      // Without `kinds`, all the keys of `SOURCES` are searched, in their order; names that are no
      // mention kind drop out.
      const kinds = (c.req.query('kinds')?.split(',') ?? Object.keys(SOURCES)).filter(isMentionKind)
      const found = kinds.map((kind): FoundMentions => ({
        kind,
        title: MENTION_KIND_LABELS[kind],
        items: (SOURCES[kind]?.(c.var.session) ?? [])
          .filter(({ label }) => isMeant(searchableText(label)))
          .slice(0, MENTION_SEARCH_LIMITS.perKind)
          .map((one) => itemOf(kind, one)),
      }))
      return c.json({ groups: found.filter(({ items }) => items.length > 0) })
    })

    api.post('/mentions/resolve', async (c) => {
      const { refs } = (await readInput(c)).values
      if (!Array.isArray(refs) || refs.length > MENTION_SEARCH_LIMITS.resolveMax)
        throw invalid('refs', 'Die Liste ist ungültig.')
      // The answer can be shorter than `refs`: entries that are malformed or of an unknown kind
      // vanish, so callers must match by `kind` and `id`, not by position.
      const items = refs.filter(isRecord).flatMap(({ kind, id }): MentionItem[] => {
        if (!isMentionKind(kind) || typeof id !== 'string') return []
        const found = findMentioned(c.var.session, { kind, id })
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
