/** The exact length of an IBAN by country. Other countries have no rule of their own. */
export const IBAN_LENGTHS: Readonly<Record<string, number>> = {
  AD: 24,
  AT: 20,
  BE: 16,
  BG: 22,
  CH: 21,
  CY: 28,
  CZ: 24,
  DE: 22,
  DK: 18,
  EE: 20,
  ES: 24,
  FI: 18,
  FO: 18,
  FR: 27,
  GB: 22,
  GI: 23,
  GL: 18,
  GR: 27,
  HR: 21,
  HU: 28,
  IE: 22,
  IS: 26,
  IT: 27,
  LI: 21,
  LT: 20,
  LU: 20,
  LV: 21,
  MC: 27,
  MT: 31,
  NL: 18,
  NO: 15,
  PL: 28,
  PT: 25,
  RO: 24,
  SE: 24,
  SI: 19,
  SK: 24,
  SM: 27,
  VA: 22,
  TR: 26,
  UA: 29,
  RS: 22,
  ME: 22,
  MK: 19,
  AL: 28,
  BA: 20,
}

/**
 * Also drops invisible format characters, which \s doesn't cover.
 */
export const compactIban = (text: string) => text.replace(/[\s\p{Cf}]/gu, '').toUpperCase()

/** With its check digits, by ISO 13616. */
export function isValidIban(text: string): boolean {
  const iban = compactIban(text)
  if (!/^[A-Z]{2}\d{2}[A-Z\d]{11,30}$/.test(iban)) return false
  // A country missing from the table is compared with its own length and so passes.
  if (iban.length !== (IBAN_LENGTHS[iban.slice(0, 2)] ?? iban.length)) return false
  let remainder = 0
  // The first four characters go last and letters count as 10 to 35. Taking the remainder at each
  // step keeps the number at four digits at most, where the whole IBAN would lose precision.
  for (const character of iban.slice(4) + iban.slice(0, 4)) {
    remainder = Number(`${remainder}${parseInt(character, 36)}`) % 97
  }
  return remainder === 1
}

/**
 * The lookahead keeps a blank from following the last group.
 */
export const formatIban = (text: string) => compactIban(text).replace(/(.{4})(?=.)/g, '$1 ')
