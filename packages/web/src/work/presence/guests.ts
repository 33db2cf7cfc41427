import type { FolderRights } from '@vandrel/shared/wire/folders'
import { membersApi } from '@/api/tables/membersApi'

/** By name: guests see no other folders. */
export const letIn = ({ effective, people, project }: FolderRights) =>
  (effective === 'members' ? (project?.members ?? []) : people).map(({ userId }) => userId)

/** The guests among them: customers, or the tax adviser. */
export async function guestsAmong(userIds: readonly string[], signal?: AbortSignal): Promise<string[]> {
  if (userIds.length === 0) return []
  const { items } = await membersApi.members(signal)
  return items.flatMap(({ role, userId, name }) => (role === 'guest' && userIds.includes(userId) ? name : []))
}

/** For whoever writes where they read. */
export const guestReadersText = (names: readonly string[] | null) =>
  names?.length ? `Gäste lesen mit: ${names.join(', ')}.` : ''
