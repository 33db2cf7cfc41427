import { memberRoleLabel, roleDescription } from '@vandrel/shared'
import type { PersonRights, ViewAsResult } from '@vandrel/shared/wire/people'
import { sessionIn, wholeFirm, type Session } from '../core/session'
import { counts, documents, documentsOf } from '../documents/documents'
import { documentFilter } from '../documents/filterDocuments'
import { accessOf, foldersOf } from '../folders/folders'
import { groups } from '../groups/groups'
import { searchDocuments } from '../search/searchDocuments'
import { findColleague } from './colleagues'
import { settingsOf } from './personSettings'

const MOST_TITLES = 20

/** Folders that the caller may not see are counted, never named. */
export function rightsOf(session: Session, userId: string): PersonRights {
  const { account, membership } = findColleague(session, userId)
  const person = sessionIn(session, userId)
  const seen = new Set(person ? foldersOf(person).map(({ id }) => id) : [])
  const { role, accessUntil } = membership
  return {
    person: { roleText: `${memberRoleLabel(role)}: ${roleDescription(role).replace(/\.$/, '')}` },
    folders: {
      visible: seen.size,
      hidden: foldersOf(wholeFirm(session)).length - seen.size,
      restricted: foldersOf(session)
        .filter((folder) => folder.kind !== 'smart' && accessOf(session, folder).rule.mode !== 'company')
        .map(({ id, name }) => ({ id, name, visible: seen.has(id) })),
    },
    groups: groups(session)
      .list(({ userIds }) => userIds.includes(userId))
      .map(({ name }) => name),
    twoFactor: account.totpSecret !== null,
    accessUntil,
    standInId: settingsOf(session, userId).standInId,
  }
}

/**
 * The person's archive and search. It opens nothing that is closed to the caller: titles of such papers are left out,
 * and a search doesn't count them either, or one could ask what they say.
 */
export function viewAs(session: Session, userId: string, query: string): ViewAsResult {
  findColleague(session, userId)
  const person = sessionIn(session, userId)
  if (!person) return { documentCount: 0, query, folders: [], documents: [] }
  const found = query
    ? searchDocuments(person, query, documentFilter({})).hits
    : documentsOf(person).filter(counts)
  const shared = found.filter(documents(session).isVisible)
  return {
    documentCount: query ? shared.length : found.length,
    query,
    folders: foldersOf(person).map(({ id }) => ({ id })),
    documents: shared.slice(0, MOST_TITLES).map(({ id, title }) => ({ id, title })),
  }
}
