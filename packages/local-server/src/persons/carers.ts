import { normalizeSearchText } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { isAdminRole } from '../core/tenants'
import { groups } from '../groups/groups'
import { colleaguesOf } from '../people/colleagues'

/** Who has to know of a child: the office, and the colleagues of its group, or all where the firm names none for it. */
export function carersOf(firm: Firm, childGroup: string | null): string[] {
  const name = normalizeSearchText(childGroup ?? '')
  const own = groups(firm).find((group) => normalizeSearchText(group.name) === name)?.userIds
  return colleaguesOf(firm)
    .filter(({ membership: { role } }) => role !== 'guest')
    .filter(
      ({ account, membership }) => isAdminRole(membership.role) || !own?.length || own.includes(account.id),
    )
    .map(({ account }) => account.id)
}
