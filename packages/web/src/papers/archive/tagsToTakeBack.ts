import type { DocumentSummary } from '@vandrel/shared/wire/documents'

export interface TagChange {
  ids: string[]
  add: string[]
  remove: string[]
}

/** What undoes a change of tags. A document that had a tag before keeps it, and none gets one that it never had. */
export function tagsToTakeBack(
  docs: readonly Pick<DocumentSummary, 'id' | 'tags'>[],
  added: readonly string[],
  removed: readonly string[],
): TagChange[] {
  const idsWith = (tag: string, isThere: boolean) =>
    docs
      .filter(({ tags }) => tags.some((one) => one.toLowerCase() === tag.toLowerCase()) === isThere)
      .map(({ id }) => id)
  return [
    ...added.map((tag) => ({ ids: idsWith(tag, false), add: [], remove: [tag] })),
    ...removed.map((tag) => ({ ids: idsWith(tag, true), add: [tag], remove: [] })),
  ].filter(({ ids }) => ids.length > 0)
}
