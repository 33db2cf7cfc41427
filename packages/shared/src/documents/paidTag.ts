const PAID_TAG = 'bezahlt'

const isPaidTag = (tag: string) => tag.toLowerCase() === PAID_TAG

/** A document counts as paid by this tag alone, in any spelling. */
export const isPaid = ({ tags }: { tags: readonly string[] }) => tags.some(isPaidTag)

/** The tags of a document that is marked as paid, or as open again. */
export function tagsWithPaid(tags: readonly string[], paid: boolean): string[] {
  const others = tags.filter((tag) => !isPaidTag(tag))
  return paid ? [...others, PAID_TAG] : others
}
