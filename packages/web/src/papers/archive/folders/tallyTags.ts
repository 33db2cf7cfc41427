import type { DocumentSummary } from '@vandrel/shared/wire/documents'

/** On how many of the documents each tag stands, the commonest first. Case makes no difference. */
export function tallyTags(docs: readonly Pick<DocumentSummary, 'tags'>[]): { tag: string; n: number }[] {
  const tally = new Map<string, { tag: string; n: number }>()
  for (const tag of docs.flatMap((doc) => doc.tags)) {
    const entry = tally.get(tag.toLowerCase()) ?? { tag, n: 0 }
    entry.n += 1
    tally.set(tag.toLowerCase(), entry)
  }
  return [...tally.values()].sort((one, other) => other.n - one.n || one.tag.localeCompare(other.tag, 'de'))
}
