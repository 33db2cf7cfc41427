/*
 * Keeps the firm's list of special words and names and suggests further names it could hold. The
 * GET route sends the stored terms together with names collected from senders, cases, folders and
 * colleagues, leaving out those already stored. Upper and lower case make no difference when words
 * are compared, neither for the suggestions nor when a term is added.
 */
import { VOCABULARY_KINDS } from '@vandrel/shared'
import type { VocabularyList, VocabularyItem } from '@vandrel/shared/wire/vocabulary'
import { cases } from '../cases/cases'
import { firmTable, type Session } from '../core/session'
import type { Subject } from '../core/subject'
import { documentsOf, senderOf } from '../documents/documents'
import { foldersOf } from '../folders/folders'
import { readInput } from '../http/input'
import { colleaguesOf, isKnownTo } from '../people/colleagues'

const MOST_SENDERS = 20

const terms = firmTable<VocabularyItem>('vocabulary', {
  missing: 'Diesen Begriff gibt es nicht.',
  // Names may be those of projects and people that aren't shared with a guest.
  visibleTo: (session) => (item) => session.role !== 'guest' || item.kind === 'term',
})

const isSameWord = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
/**
 * Passes on just these three fields, whatever else a stored row carries.
 */
const describe = ({ id, term, kind }: VocabularyItem): VocabularyItem => ({ id, term, kind })

function frequentSenders(session: Session): string[] {
  const counts = new Map<string, number>()
  for (const document of documentsOf(session)) {
    const name = senderOf(session, document)
    // Documents without a known sender are not counted.
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  // Most frequent first. The sort is stable, so senders with equal counts stay in the order in
  // which they were first met.
  return [...counts]
    .sort(([, one], [, other]) => other - one)
    .slice(0, MOST_SENDERS)
    .map(([name]) => name)
}

/** The names in what this person may see. */
const knownNames = (session: Session) =>
  new Set([
    ...frequentSenders(session),
    ...[...cases(session).list(), ...foldersOf(session)].map(({ name }) => name),
    ...colleaguesOf(session)
      .filter(isKnownTo(session))
      .map(({ account }) => account.name),
  ])

export default {
  routes(api) {
    api.get('/vocabulary', (c) => {
      const { session } = c.var
      const items = terms(session).list().map(describe)
      // German collation puts "ä" beside "a"; comparing character codes would put it after "z".
      items.sort((one, other) => one.term.localeCompare(other.term, 'de'))
      const known = [...knownNames(session)].filter(
        (name) => !items.some(({ term }) => isSameWord(term, name)),
      )
      return c.json({ items, known } satisfies VocabularyList)
    })

    api.post('/vocabulary', async (c) => {
      const input = await readInput(c)
      const term = input.text('term', { label: 'Der Begriff', max: 80 })
      const kind = input.oneOf('kind', VOCABULARY_KINDS)
      const rows = terms(c.var.session)
      // Adding a word twice gives back the stored row with 200: "multiplex" returns "Multiplex",
      // and the kind that was sent is ignored.
      const held = rows.list().find((row) => isSameWord(row.term, term))
      return c.json(describe(held ?? rows.add({ term, kind })), held ? 200 : 201)
    })

    api.delete('/vocabulary/:id', (c) => {
      const rows = terms(c.var.session)
      rows.remove(rows.require(c.req.param('id')).id)
      return c.body(null, 204)
    })
  },

  addDemo({ owner }) {
    terms(owner).add({ term: 'Blockrahmenzarge', kind: 'term' })
    terms(owner).add({ term: 'Multiplex', kind: 'term' })
    terms(owner).add({ term: 'Sägewerk Przybilla', kind: 'supplier' })
    terms(owner).add({ term: 'Alte Mälzerei', kind: 'project' })
  },
} satisfies Subject
