const isBatch = (word: string) => word.length >= 5 && /\d/.test(word)

/**
 * Several batches with a comma between them, however they were typed or pasted: taken for one, they would be found in
 * no delivery. A blank may belong to a batch, so it parts only what looks like whole ones.
 */
export function separateBatches(text: string): string {
  const batches = text.split(/[,;]/).flatMap((part) => {
    const words = part.trim().split(/\s+/)
    return words.every(isBatch) ? words : [part.trim()]
  })
  return batches.filter(Boolean).join(', ')
}
