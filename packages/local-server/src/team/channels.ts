import { todayIso } from '@vandrel/shared'
import type { TeamChannel } from '@vandrel/shared/wire/team'
import { cases } from '../cases/cases'
import { firmTable, sessionIn, wholeFirm, type Firm, type Session } from '../core/session'
import { currentMembership, isAdminRole } from '../core/tenants'
import { colleaguesOf, type Colleague } from '../people/colleagues'

export interface StoredChannel extends Pick<
  TeamChannel,
  'id' | 'kind' | 'system' | 'name' | 'topic' | 'lastSeq' | 'createdAt' | 'updatedAt'
> {
  caseId: string | null
  createdBy: string | null
  /** Not those of the general channel: that one has everybody but guests. */
  memberIds: string[]
  /** By user. What was said before they came is no news to them, but not read either: it has no time. */
  read: Record<string, { seq: number; at: string | null }>
  /** Raised by every change of a message. */
  lastRev: number
}

/** Whether the project of a channel, if it has one, is open to somebody. */
export function seesProject(firm: Firm, caseId: string | null, userId: string) {
  const person = sessionIn(firm, userId)
  return !!person && (!caseId || cases(person).get(caseId) !== undefined)
}

const holdsMember = (firm: Firm, { system, caseId, memberIds }: StoredChannel, userId: string) => {
  const membership = currentMembership(firm.server, firm.tenant.id, userId)
  if (!membership) return false
  if (system === 'general') return membership.role !== 'guest'
  return memberIds.includes(userId) && seesProject(firm, caseId, userId)
}

export const channels = firmTable<StoredChannel>('teamChannels', {
  missing: 'Diesen Kanal gibt es nicht (mehr).',
  visibleTo: (session) => (channel) => holdsMember(session, channel, session.account.id),
})

export const newChannel = (
  fields: Pick<StoredChannel, 'kind' | 'name'> & Partial<StoredChannel>,
): Omit<StoredChannel, 'id'> => {
  const now = new Date().toISOString()
  return {
    topic: '',
    caseId: null,
    createdBy: null,
    memberIds: [],
    read: {},
    lastSeq: 0,
    lastRev: 0,
    createdAt: now,
    updatedAt: now,
    ...fields,
  }
}

/** The channel that every firm has. */
export function generalChannel(firm: Firm): StoredChannel {
  const all = channels(wholeFirm(firm))
  return (
    all.find(({ system }) => system === 'general') ??
    all.add(newChannel({ kind: 'team', system: 'general', name: 'Allgemein', topic: 'Was alle angeht' }))
  )
}

/** For those who leave the firm. A talk of two stays theirs. */
export function leaveChannels(scope: Firm, userId: string) {
  const all = channels(wholeFirm(scope))
  for (const { id, memberIds } of all.list(({ kind }) => kind !== 'direct'))
    if (memberIds.includes(userId)) all.patch(id, { memberIds: memberIds.filter((one) => one !== userId) })
}

/** Whoever still works here. */
export const staffOf = (firm: Firm) =>
  colleaguesOf(firm).filter(({ membership: { accessUntil } }) => !accessUntil || accessUntil >= todayIso())

export const membersOf = (firm: Firm, channel: StoredChannel): Colleague[] =>
  staffOf(firm).filter(({ account }) => holdsMember(firm, channel, account.id))

/** Whoever made it, and after them who has been in it the longest. */
const keeperOf = ({ createdBy, memberIds }: StoredChannel) =>
  createdBy && !memberIds.includes(createdBy) ? memberIds[0] : createdBy

export const mayManage = ({ role, account }: Pick<Session, 'role' | 'account'>, channel: StoredChannel) =>
  channel.kind !== 'direct' && role !== 'guest' && (isAdminRole(role) || keeperOf(channel) === account.id)
