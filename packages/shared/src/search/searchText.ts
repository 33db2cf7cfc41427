import { foldForSearch, inGermanLetters } from '../text/words'

const SPELLED_OUT: Readonly<Record<string, string>> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

/** What a text is compared by in a search: "Straße § 13b" becomes "strasse 13b". */
export function normalizeSearchText(text: string): string {
  return foldLetters(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

/** The same for the search in actions, which keeps the section sign, so that "§ 13b" is found. */
export function normalizeActionSearchText(text: string): string {
  return foldLetters(text)
    .replace(/[^a-z0-9§]+/g, ' ')
    .trim()
}

function foldLetters(text: string): string {
  // Names from some file systems write ä as two characters.
  return inGermanLetters(text.normalize('NFC').toLowerCase())
    .replace(/[äöüß]/g, (letter) => SPELLED_OUT[letter] ?? letter)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
}

const SIGN_IN_FIGURE = /(?<=\d)[ ./\u00a0-]+(?=\d)/g

/**
 * A text as lists are searched by it: without capitals and accents, and with its umlauts written out, too. Whoever looks
 * for an amount, an IBAN or a telephone number may type it in one go.
 */
export function searchableText(text: string): string {
  const lower = text.toLowerCase()
  const letters = /^[ -~]*$/.test(lower) ? lower : `${foldForSearch(text)}\n${foldLetters(text)}`
  const figures = lower.replace(SIGN_IN_FIGURE, '')
  return figures === lower ? letters : `${letters}\n${figures}`
}

/**
 * Whether what somebody types means a text of a list: each word of it stands there, whether a name is written "Müller",
 * "Mueller" or "Muller". Takes what `searchableText` gives.
 */
export function listSearch(typed: string): (searchable: string) => boolean {
  const words = typed.split(/[,;]?(?:\s+|$)/).filter(Boolean) // also those of "Müller, Hans"
  const spellings = words.map((word) => [foldForSearch(word), foldLetters(word)] as const)
  return (searchable) =>
    spellings.every(([plain, writtenOut]) => searchable.includes(plain) || searchable.includes(writtenOut))
}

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
