import { readEuros } from '@vandrel/shared'
import type { DocumentReview, FirmMember } from '@vandrel/shared/wire/people'
import { overtakenBy } from '@/api/changes'
import { path } from '@/api/path'
import { peopleApi } from '@/api/tables/peopleApi'

/** Four eyes: nobody approves their own request, and guests approve nothing. */
export const possibleApprovers = (members: readonly FirmMember[]) =>
  members.filter(({ isMe, role }) => !isMe && role !== 'guest')

/**
 * Before a document is sent for approval: a colleague may have sent it to the same people since the page was loaded, and
 * they would have it twice. To be begun with the form, whose own request may wait there after a lost answer.
 */
export function checkingNotWaiting() {
  let wasChecked = false
  return async (documentId: string, isTarget: (review: DocumentReview) => boolean) => {
    if (wasChecked) return
    const { items } = await peopleApi.reviews(documentId)
    const waiting = items.find((review) => review.status === 'pending' && isTarget(review))
    if (waiting)
      throw overtakenBy(
        path`/api/documents/${documentId}/reviews`,
        `Wartet schon auf Freigabe: ${waiting.targetName}.`,
      )
    wasChecked = true
  }
}

/** Euros as a German types them; `null` for an empty field. */
export function parseApprovalAmount(typed: string): number | null | 'invalid' {
  const amount = readEuros(typed)
  return amount === null || amount >= 0 ? amount : 'invalid'
}
