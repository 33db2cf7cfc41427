import { inGermanLetters } from '@vandrel/shared'

const LETTERS: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

/** The words of a name in the letters that addresses and login names may have. */
export function asciiWords(text: string): string[] {
  return inGermanLetters(text.toLowerCase())
    .replace(/[äöüß]/g, (letter) => LETTERS[letter]!)
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
}
