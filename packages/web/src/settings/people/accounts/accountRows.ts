/*
 * Supplies the texts and the permission check for rows of accounts: when somebody was last here,
 * whether the viewer may manage them, and what they sign in with.
 */
import { canManageMember, daysBetween, formatIsoDate, todayIso } from '@vandrel/shared'
import type { AdminPerson } from '@vandrel/shared/wire/accounts'
import type { UserRole } from '@vandrel/shared/wire/session'
import { passingTime } from '@/platform/time'

const pad = (number: number) => String(number).padStart(2, '0')

/** When somebody was last here, by calendar days. */
export function lastSeenText(
  timestamp: string | null | undefined,
  now: Date | number = passingTime(),
): string {
  // NaN gives an invalid date for a missing timestamp; null itself would be read as 1 January
  // 1970.
  const seen = new Date(timestamp ?? NaN)
  if (Number.isNaN(seen.getTime())) return 'noch nie angemeldet'
  const days = daysBetween(todayIso(seen), todayIso(new Date(now)))
  // A timestamp ahead of this device's clock gives a negative count and also reads as today.
  if (days <= 0) return `zuletzt heute, ${pad(seen.getHours())}:${pad(seen.getMinutes())}`
  if (days === 1) return 'zuletzt gestern'
  return days < 7 ? `zuletzt vor ${days} Tagen` : `zuletzt am ${formatIsoDate(todayIso(seen))}`
}

export const canManageAccount = (
  { role, isMe }: Pick<AdminPerson, 'role' | 'isMe'>,
  myRole: UserRole | null | undefined,
) => canManageMember(myRole, role, isMe)

/** What the person types to sign in. */
export const loginOf = ({ loginName, email }: Pick<AdminPerson, 'loginName' | 'email'>) =>
  loginName || email || ''
