import { addDays, todayIso } from '../calendar/dates'
import type { Invitation } from '../wire/people'
import type { UserRole } from '../wire/session'

/** The roles as team administration names them. The profile card has friendlier words of its own. */
export const memberRoleLabels: Readonly<Record<UserRole, string>> = {
  owner: 'Inhaber',
  admin: 'Admin',
  member: 'Mitarbeiter',
  guest: 'Gast/Extern',
}

export const roleDescriptions: Readonly<Record<UserRole, string>> = {
  owner: 'Darf alles, auch Inhaber ernennen.',
  admin: 'Verwaltet Team, Ordner und Rechte.',
  member: 'Arbeitet mit allem, was die Firma sieht.',
  guest: 'Sieht nur, was für ihn freigegeben ist, und kann nichts ändern.',
}

export const memberRoleLabel = (role: UserRole) => memberRoleLabels[role]
export const roleDescription = (role: UserRole) => roleDescriptions[role]

/** What whoever gives the role should know, behind its description. */
export const roleOpensText = (role: UserRole) =>
  role === 'owner' || role === 'admin' ? ' Sieht auch Personal, Lohn und Vertrauliches.' : ''

const ASSIGNABLE: Readonly<Partial<Record<UserRole, readonly UserRole[]>>> = {
  owner: ['owner', 'admin', 'member', 'guest'],
  admin: ['admin', 'member', 'guest'],
}

/** The roles that someone may give to others, as options of a select. */
export const assignableRoleOptions = (actor: UserRole | null | undefined) =>
  ((actor && ASSIGNABLE[actor]) ?? []).map((value) => ({ value, label: memberRoleLabels[value] }))

/** Nobody changes their own role, and only owners change an owner's. */
export const canManageMember = (actor: UserRole | null | undefined, member: UserRole, isMe: boolean) =>
  !isMe && (actor === 'owner' || (actor === 'admin' && member !== 'owner'))

/** What is wrong with an address; it may be left out. */
export function validateEmail(text: string): string | undefined {
  const email = text.trim()
  return !email || /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)
    ? undefined
    : 'Das sieht nicht wie eine E-Mail-Adresse aus.'
}

const DAY_MS = 86_400_000

/** How long an invitation still holds. */
export function inviteExpiryText(expiresAt: string, now = Date.now()): string {
  const days = Math.ceil((Date.parse(expiresAt) - now) / DAY_MS)
  if (days <= 0) return 'läuft heute ab'
  return days === 1 ? 'gilt noch 1 Tag' : `gilt noch ${days} Tage`
}

export const inviteLabel = ({ email, role }: Pick<Invitation, 'email' | 'role'>) =>
  email || `Link für ${memberRoleLabels[role]}`

/** For a tax auditor, who looks at one period and then leaves. */
export const auditorPreset = {
  role: 'guest',
  days: 30,
  law: '§ 147 Abs. 6 AO',
  reviewFlag: 'fachlich prüfen',
  note: 'Gäste sehen nur, was Du mit ihnen teilst, und können nichts ändern. Teile danach die Ordner für den Prüfzeitraum (z. B. Buchhaltung) – alles wird protokolliert.',
} as const

export const auditorUntil = (from = new Date(), days: number = auditorPreset.days) =>
  addDays(todayIso(from), days)
