/**
 * Judges VAT ids in three steps: the text is compacted, split into country and number, and the
 * number is matched against its country's pattern or a general one. German numbers must also pass
 * a check digit.
 */
const UNITED_KINGDOM = /^(?:\d{9}|\d{12}|GD\d{3}|HA\d{3})$/

/** What follows the two letters of the country. */
export const VAT_ID_PATTERNS: Readonly<Record<string, RegExp>> = {
  DE: /^\d{9}$/,
  AT: /^U\d{8}$/,
  BE: /^[01]\d{9}$/,
  BG: /^\d{9,10}$/,
  CY: /^\d{8}[A-Z]$/,
  CZ: /^\d{8,10}$/,
  DK: /^\d{8}$/,
  EE: /^\d{9}$/,
  EL: /^\d{9}$/,
  ES: /^[A-Z\d]\d{7}[A-Z\d]$/,
  FI: /^\d{8}$/,
  FR: /^[A-Z\d]{2}\d{9}$/,
  HR: /^\d{11}$/,
  HU: /^\d{8}$/,
  IE: /^\d[A-Z\d+*]\d{5}[A-Z]{1,2}$/,
  IT: /^\d{11}$/,
  LT: /^(?:\d{9}|\d{12})$/,
  LU: /^\d{8}$/,
  LV: /^\d{11}$/,
  MT: /^\d{8}$/,
  NL: /^\d{9}B\d{2}$/,
  PL: /^\d{10}$/,
  PT: /^\d{9}$/,
  RO: /^\d{2,10}$/,
  SE: /^\d{12}$/,
  SI: /^\d{8}$/,
  SK: /^\d{10}$/,
  XI: UNITED_KINGDOM,
  CH: /^E\d{9}(?:MWST|TVA|IVA)?$/,
  GB: UNITED_KINGDOM,
}

const ANY_OTHER_COUNTRY = /^[A-Z\d]{8,12}$/

/**
 * Hyphens, dots and blanks go, so "de 12 3456.788" becomes "DE123456788".
 */
export const compactVatId = (text: string) => text.replace(/[\s.-]+/g, '').toUpperCase()

export function isValidVatId(text: string): boolean {
  const [, country, number] = /^([A-Z]{2})([A-Z\d]+)$/.exec(compactVatId(text)) ?? []
  if (!country || !number || !(VAT_ID_PATTERNS[country] ?? ANY_OTHER_COUNTRY).test(number)) return false
  return country !== 'DE' || hasGermanCheckDigit(number)
}

/** ISO 7064 MOD 11,10. */
function hasGermanCheckDigit(number: string): boolean {
  // Relies on the nine digits that the DE pattern ensures. For 12345678 the product runs 2, 8, 2,
  // 1, 1, 3, 9, 3, and 11 - 3 gives the check digit 8.
  let product = 10
  for (const digit of number.slice(0, 8)) {
    product = (2 * ((Number(digit) + product) % 10 || 10)) % 11
  }
  return (11 - product) % 10 === Number(number[8])
}
