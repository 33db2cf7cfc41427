import { toCents, toEuros } from './cents'

/** Words with the points and hyphens that belong to them, and signs that stand between two figures. */
const NO_PART_OF_A_FIGURE = /\p{L}+\.?(?:-\p{L}+\.?)*|[/*×:–—\p{Sc}]/u
/** The minus of letters, and that of offices: "./. 50" */
const MINUS = /\u2212|\.\s*\/\s*\./g
/** "–EUR 50", "Vorschuss – 50": letters and phones make a dash of it. */
const LEADING_DASH = /(?<=^(?:eur)?[^\p{L}\d]*)[–—]|(?<=^\D*)[–—](?=(?:[\s€]|euro?)*[\d,])/iu
/** "500,-" or "500.-" for a round sum; "12.03.-" begins with a day. */
const NO_CENTS = /(?<=\d\s*)(?:,|(?<!\.\d\d?)\.)[-–—]+(?!\s*\d)/
/** "7½" is more than 7. */
const FRACTION = /[¼-¾⅐-⅞]/
/** "1 250" */
const SPACE_OF_THOUSANDS = /(?<=\d)\s(?=\d{3}(?!\d))/g
/** "50 20", "5 (10)", and the slip of ". 50" */
const NOT_ONE = /\d[^\d,.'’-]+\d|^\D*[.,]\s+\d/
/** "1,5 Mio." is another sum than 1,50 €. */
const LARGE_UNIT = /\d\s*(?:tsd|tausend|mio|million|mrd|milliard|teur|t€)/i
const DAY = /^\d{1,2}\.\d{1,2}\.$/

/** "1250", "1.250,50", ",5": a lone comma marks the decimals, and points part thousands wherever they can. */
const GERMAN = /^-?(?:\d*|[1-9]\d{0,2}(?:\.\d{3})+)(?:,\d+)?$/
/** "1,250.50", "1,250,000" */
const ENGLISH = /^-?[1-9]\d{0,2}(?:(?:,\d{3})+\.\d+|(?:,\d{3}){2,})$/
/** "12.5", "0.125" */
const POINT = /^-?\d*\.\d+$/

/**
 * The one reader of amounts and other figures, as people type them and papers print them: "1.250,50 €", "62,-", "8 Std.".
 * Unrounded; null for what is no figure, or several. A number is itself.
 */
export function parseLooseAmount(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  const written = typeof value === 'string' ? writtenFigure(value) : ''
  if (!written) return null
  if (GERMAN.test(written)) return Number(written.replaceAll('.', '').replace(',', '.')) + 0 // no negative zero
  if (ENGLISH.test(written)) return Number(written.replaceAll(',', ''))
  return POINT.test(written) ? Number(written) + 0 : null
}

/** The same to the cent. */
export function parseAmount(text: string | null | undefined): number | null {
  const amount = parseLooseAmount(text)
  return amount === null ? null : toEuros(toCents(amount))
}

const EURO = /€|euro?(?!\p{L})/giu

export const namesEuros = (text: string) => text.search(EURO) >= 0

/** The same for a field in euros: null when it is empty, NaN for what is no amount, a share or in another currency. */
export function readEuros(text: string): number | null {
  const typed = text.replaceAll(EURO, ' ')
  if (!typed.trim()) return null
  return /[\p{L}\p{Sc}%]/u.test(typed) ? NaN : (parseLooseAmount(text) ?? NaN)
}

/**
 * The digits, separators and sign of the one figure in a text: "12" of "ca. 12 m", "12,50" of "12,50 €/Std.".
 * Empty when there is none, or several: "2 x 5 m" says something else than 25, and "12.03." is a day.
 */
function writtenFigure(text: string): string {
  if (FRACTION.test(text) || LARGE_UNIT.test(text)) return ''
  const texts = text
    .replace(MINUS, '-')
    .replace(LEADING_DASH, '-')
    .replace(SPACE_OF_THOUSANDS, '')
    .replace(NO_CENTS, ' ')
    .replace(/m[23]\b/gi, 'm') // square and cubic metres
    .split(NO_PART_OF_A_FIGURE)
  if (texts.some((part) => NOT_ONE.test(part))) return ''
  const parts = texts.map((part) => part.replace(/[^\d,.-]/g, ''))
  const index = parts.findIndex(hasDigit)
  const figure = parts[index]
  if (!figure || DAY.test(figure) || parts.slice(index + 1).some(hasDigit)) return ''

  const sign = parts[index - 1] === '-' ? '-' : '' // "-EUR 50"
  return sign + figure.replace(/[.,]+$/, '') // the end of a sentence
}

const hasDigit = (text: string) => /\d/.test(text)
