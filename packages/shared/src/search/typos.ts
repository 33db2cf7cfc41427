/** How many typing errors a word of this length may hold and still be meant. */
export function allowedTypos(length: number): number {
  if (length < 5) return 0
  return length < 9 ? 1 : 2
}

/**
 * Insertions, deletions and substitutions that lead from one text to the other. As soon as it is certain
 * that they are more than `bound`, the answer is `bound + 1`.
 */
export function boundedEditDistance(from: string, to: string, bound = 3): number {
  if (from === to) return 0
  if (Math.abs(from.length - to.length) > bound) return bound + 1

  // One row of the distance table, written over by the next; plain loops, for searches run this per key press.
  const row: number[] = []
  for (let j = 0; j <= to.length; j++) row.push(j)
  for (let i = 1; i <= from.length; i++) {
    const letter = from.charCodeAt(i - 1)
    let diagonal = i - 1
    let left = i
    let smallest = i
    for (let j = 1; j <= to.length; j++) {
      const above = row[j] ?? 0
      let distance = letter === to.charCodeAt(j - 1) ? diagonal : diagonal + 1
      if (above + 1 < distance) distance = above + 1
      if (left + 1 < distance) distance = left + 1
      if (distance < smallest) smallest = distance
      row[j] = left = distance
      diagonal = above
    }
    if (smallest > bound) return bound + 1
  }
  return row[to.length] ?? 0
}
