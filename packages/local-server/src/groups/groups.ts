import type { Kept } from '../core/collection'
import { everybody, firmTable, type Firm } from '../core/session'

export interface Group extends Kept {
  name: string
  userIds: string[]
}

export const groups = firmTable<Group>('groups', {
  missing: 'Diese Gruppe gibt es nicht mehr.',
  visibleTo: everybody,
})

/** For those who are no longer of the team: groups open folders, and guests are not shown among their people. */
export function leaveGroups(firm: Firm, userId: string) {
  for (const { id, userIds } of groups(firm).list((group) => group.userIds.includes(userId))) {
    groups(firm).patch(id, { userIds: userIds.filter((one) => one !== userId) })
  }
}
