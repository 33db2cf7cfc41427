import type { InvitationRequest } from '@vandrel/shared/wire/people'
import { membersApi } from '@/api/tables/membersApi'
import { useToast } from '@/stores/toasts'

const READING_MS = 12_000

/**
 * Invites, and tells of an earlier invitation whose answer got lost when another address follows: that of a colleague must
 * stay, as the link may have reached them by mail, but one to a mistyped address should be withdrawn.
 */
export function useInvite() {
  let unheard = ''
  return async (body: InvitationRequest) => {
    const before = unheard
    unheard = body.email?.toLowerCase() ?? ''
    const result = await membersApi.invite(body)
    if (before && before !== unheard && (await isInvited(before)))
      useToast().info(
        `Auch die Einladung an ${before} gilt. Stimmt die Adresse nicht, zieh sie in den Einstellungen unter „Team“ zurück.`,
        { duration: READING_MS },
      )
    unheard = ''
    return result
  }
}

const isInvited = (address: string) =>
  membersApi.invites().then(
    ({ items }) => items.some(({ email }) => email === address),
    () => false,
  )
