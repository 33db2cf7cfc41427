import type { UserRole } from '../wire/session'

/** The roles as team administration names them. The profile card has friendlier words of its own. */
export const memberRoleLabels: Readonly<Record<UserRole, string>> = {
  owner: 'Inhaber',
  admin: 'Admin',
  member: 'Mitarbeiter',
  guest: 'Gast/Extern',
}
