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

/** A text as lists are searched by it. */
interface ListText {
  /** Without capitals and accents, and with its umlauts written out, too. */
  letters: string
  /** In one go: see `inOneGo`. */
  joined: string
}

/** Without what people write, or leave out, within a number: "HN-AB 123" becomes "hnab123", "1.234,50 €" "1234,50". */
const inOneGo = (writtenOut: string) => writtenOut.replace(/[^a-z0-9,·\n]+|(?<!\d),|,(?!\d)/g, '')

export function searchableText(text: string): ListText {
  const lower = text.toLowerCase()
  const writtenOut = /^[ -~]*$/.test(lower) ? lower : foldLetters(text)
  const letters = writtenOut === lower ? lower : `${foldForSearch(text)}\n${writtenOut}`
  return { letters, joined: inOneGo(writtenOut) }
}

/**
 * Whether what somebody types means a text of a list: each word of it stands there, whether a name is written "Müller",
 * "Mueller" or "Muller", and an amount, an IBAN, a plate or an invoice's number with its signs or without.
 */
export function listSearch(typed: string): (searchable: ListText) => boolean {
  const words = typed.split(/(?:\s|[,;](?!\d))+/).filter(Boolean) // also those of "Müller, Hans"
  const spellings = words.map((word) => {
    const writtenOut = foldLetters(word)
    return {
      plain: foldForSearch(word),
      writtenOut,
      joined: /[^a-z]/.test(writtenOut) && inOneGo(writtenOut),
    }
  })
  return ({ letters, joined }) =>
    spellings.every(
      (word) =>
        letters.includes(word.plain) ||
        letters.includes(word.writtenOut) ||
        (word.joined && joined.includes(word.joined)),
    )
}
