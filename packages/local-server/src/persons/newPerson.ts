import type { RecordKind } from '@vandrel/shared'
import type { NewPersonRecord } from '@vandrel/shared/wire/persons'
import { everybody, firmTable, together, type Firm } from '../core/session'
import { openParentLink } from './parentLinks'
import { persons } from './records'

const PREFIXES: Record<RecordKind, string> = { patient: 'PAT', klient: 'KLI', kind: 'KIN', personal: 'MIT' }

/** How many pseudonyms of each kind were given: that of a deleted record must never name somebody else. */
const given = firmTable<{ id: RecordKind; count: number }>('pseudonyms', { visibleTo: everybody })

export function addPerson(firm: Firm, details: NewPersonRecord) {
  return together(firm, () => {
    const { kind } = details
    const count = (given(firm).get(kind)?.count ?? 0) + 1
    given(firm).put({ id: kind, count })
    const person = persons(firm).add({
      ...details,
      pseudonym: `${PREFIXES[kind]}-${String(count).padStart(4, '0')}`,
      checklist: {},
      createdAt: new Date().toISOString(),
    })
    if (kind === 'kind') openParentLink(firm, person.id)
    return person
  })
}
