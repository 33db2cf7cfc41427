import { readEuros } from '@vandrel/shared'
import type { FirmMember } from '@vandrel/shared/wire/people'

/** Four eyes: nobody approves their own request, and guests approve nothing. */
export const possibleApprovers = (members: readonly FirmMember[]) =>
  members.filter(({ isMe, role }) => !isMe && role !== 'guest')

/** Euros as a German types them; `null` for an empty field. */
export function parseApprovalAmount(typed: string): number | null | 'invalid' {
  const amount = readEuros(typed)
  return amount === null || amount >= 0 ? amount : 'invalid'
}
