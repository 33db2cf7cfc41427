const TITLE = /^(?:Dr|Prof)$|\p{L}{2}\.$|^h\.c\.$/iu

/** What a person is called for short: "Miriam" of "Miriam Kessler", "Anneke" of "Dr. med. Anneke Öztürk". */
export function firstNameOf(name: string): string {
  const words = name.trim().split(/\s+/)
  return words.find((word) => !TITLE.test(word)) ?? words[0]!
}

/**
 * What colleagues call a doctor: "Dr. Öztürk" of "Dr. med. Anneke Öztürk", a professor also "Prof. Öztürk" and "Prof. Dr.
 * Öztürk". Without a title, it is the whole name.
 */
export function titledNamesOf(name: string): string[] {
  const words = name.trim().split(/\s+/)
  const titles = words.filter((word) => /^(?:Dr|Prof)\.?$/i.test(word))
  if (titles.length === 0) return [name.trim()]
  return [...new Set([titles.join(' '), ...titles])].map((title) => `${title} ${words.at(-1)}`)
}

export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** For a regular expression that means just this text. With the flag `u`, any other sign must not be escaped. */
export const literalPattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')

const GERMAN_LETTERS: Readonly<Record<string, string>> = { ı: 'i', ł: 'l', đ: 'd', ø: 'ö', œ: 'ö', æ: 'ä' }

/** Small letters of our clients' names that carry no mark to take off, such as those of "Yıldız" and "Sørensen". */
export const inGermanLetters = (text: string) =>
  text.replace(/[ıłđøœæ]/g, (letter) => GERMAN_LETTERS[letter] ?? letter)

/** "Gerät" is found by "gerat"; ß stays as it is. */
export const foldForSearch = (text: string) =>
  inGermanLetters(text.toLocaleLowerCase('de-DE'))
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
