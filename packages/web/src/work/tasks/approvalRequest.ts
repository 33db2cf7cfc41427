import type { FirmMember } from '@vandrel/shared/wire/people'

/** Four eyes: nobody approves their own request, and guests approve nothing. */
export const possibleApprovers = (members: readonly FirmMember[]) =>
  members.filter(({ isMe, role }) => !isMe && role !== 'guest')

/** Euros as a German types them; `null` for an empty field. */
export function parseApprovalAmount(typed: string): number | null | 'invalid' {
  const plain = typed
    .replace(/[€\s]/g, '')
    .replace(/\.(?=\d{3}(\D|$))/g, '')
    .replace(',', '.')
  if (!plain) return null
  const amount = Number(plain)
  return Number.isFinite(amount) && amount >= 0 ? amount : 'invalid'
}
