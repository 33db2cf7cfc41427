import type { RecordKind } from '@vandrel/shared'
import type { NewPersonRecord } from '@vandrel/shared/wire/persons'
import { everybody, firmTable, together, type Firm } from '../core/session'
import { openParentLink } from './parentLinks'
import { persons, type StoredPerson } from './records'

const PREFIXES: Record<RecordKind, string> = { patient: 'PAT', klient: 'KLI', kind: 'KIN', personal: 'MIT' }

/** How many pseudonyms of each kind were given: that of a deleted record must never name somebody else. */
const given = firmTable<{ id: RecordKind; count: number }>('pseudonyms', { visibleTo: everybody })

/** Those of one group or family are found by its name: "igelgruppe" is the "Igelgruppe" that others are in. */
function asKnown(others: readonly StoredPerson[], field: 'group' | 'family', typed: string | null) {
  const names = others.map((person) => person[field])
  return names.find((name) => name?.toLowerCase() === typed?.toLowerCase()) ?? typed
}

export function addPerson(firm: Firm, details: NewPersonRecord) {
  return together(firm, () => {
    const { kind } = details
    const count = (given(firm).get(kind)?.count ?? 0) + 1
    given(firm).put({ id: kind, count })
    const others = persons(firm).where('kind', kind)
    const person = persons(firm).add({
      ...details,
      group: asKnown(others, 'group', details.group),
      family: asKnown(others, 'family', details.family),
      pseudonym: `${PREFIXES[kind]}-${String(count).padStart(4, '0')}`,
      checklist: {},
      createdAt: new Date().toISOString(),
    })
    if (kind === 'kind') openParentLink(firm, person.id)
    return person
  })
}
