const TITLE = /^(?:Dr|Prof)$|\p{L}{2}\.$|^h\.c\.$/iu

/** What a person is called for short: "Miriam" of "Miriam Kessler", "Anneke" of "Dr. med. Anneke Öztürk". */
export function firstNameOf(name: string): string {
  const words = name.trim().split(/\s+/)
  return words.find((word) => !TITLE.test(word)) ?? words[0]!
}

export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** For a regular expression that means just this text. With the flag `u`, any other sign must not be escaped. */
export const literalPattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')

/** "Gerät" is found by "gerat"; ß stays as it is. */
export const foldForSearch = (text: string) =>
  text
    .toLocaleLowerCase('de-DE')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
