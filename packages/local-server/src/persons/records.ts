import { RECORD_KINDS, type RecordKind } from '@vandrel/shared'
import type { NewPersonRecord, PersonRecord, RecordEntry } from '@vandrel/shared/wire/persons'
import { firmTable, type Firm, type Session, staff } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { appliedPacks } from '../packs/packs'

export interface StoredPerson extends NewPersonRecord, Pick<PersonRecord, 'id' | 'pseudonym'> {
  checklist: Record<string, boolean>
  createdAt: string
}

export interface StoredEntry extends Omit<RecordEntry, 'documentTitle'> {
  recordId: string
  /** What the entry's kind adds, such as the kind of a proof. */
  data: Record<string, string>
  /** What reminds of it. */
  deadlineId: string | null
  /** The kind of its picture, which lies among the server's files under the entry's id. */
  photoMime: string | null
  createdBy: string
  createdAt: string
}

/** What stands in a colleague's record is for those who lead the firm. */
const maySee = ({ role }: Session, kind: RecordKind) => kind !== 'personal' || isAdminRole(role)

export const persons = firmTable<StoredPerson>('personRecords', {
  missing: 'Diese Akte gibt es nicht mehr.',
  visibleTo:
    (session) =>
    ({ kind }) =>
      session.role !== 'guest' && maySee(session, kind),
})

export const recordEntries = firmTable<StoredEntry>('recordEntries', {
  missing: 'Diesen Eintrag gibt es nicht mehr.',
  visibleTo: staff,
})

export const entriesOf = (firm: Firm, { id }: Pick<StoredPerson, 'id'>) =>
  recordEntries(firm).where('recordId', id)

export const byName = (a: StoredPerson, b: StoredPerson) => a.name.localeCompare(b.name, 'de')

/** The children of a group, or all of them. */
export const childrenOf = (firm: Firm, group: string | null = null) =>
  persons(firm)
    .sorted(byName)
    .filter((person) => person.kind === 'kind' && (!group || person.group === group))

/** What the firm keeps records of, by its trades, as far as the person may see them. */
export const recordKindsOf = (session: Session) =>
  (Object.keys(RECORD_KINDS) as RecordKind[]).filter(
    (kind) => maySee(session, kind) && RECORD_KINDS[kind].packs.some((id) => appliedPacks(session).get(id)),
  )
