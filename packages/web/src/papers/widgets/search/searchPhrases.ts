import { DOC_TYPES, GERMAN_MONTHS, isDocTypeId, literalPattern } from '@vandrel/shared'
import type { ParsedSearchQuery, YearMode } from '@vandrel/shared/wire/search'

/* The words in which people say a filter, to find them again in a search sentence. */

export type SearchChipKind = 'docType' | 'party' | 'minAmount' | 'maxAmount' | 'period' | 'caseName' | 'field'

const pattern = String.raw

const MONTH = `(?:${GERMAN_MONTHS.join('|')}|maerz)`
const YEAR = pattern`(?:19|20)\d\d`
const EURO = '(?:€|euro?)'
const ABOVE = '(?:über|ueber|ab|mehr als|größer als|mindestens)'
const BELOW = '(?:unter|bis|weniger als|höchstens|maximal)'
/** Not the day of a date, as in "bis 31.12." or "ab 1. Juli". */
const AMOUNT = pattern`\d+(?:\.\d{3})*(?:,\d{1,2})?(?!\.\d|\.\s?${MONTH})\s?${EURO}?`

const FISCAL_YEAR = '(?:gesch(?:ä|ae)ftsjahr|wirtschaftsjahr)'
const explicitFiscalYear = (year: string | number) =>
  pattern`(?:${FISCAL_YEAR}(?:es)?|gj|wj)\s*${year}(?:/\d{2,4})?`
const RELATIVE_FISCAL_YEAR =
  pattern`(?:(?:im|vom|aus dem)\s+)?(?:laufende|aktuelle|diese|letzte|vergangene|vorige|vorherige)[nms]?` +
  pattern`\s+(?:${FISCAL_YEAR}(?:e?s)?|gj|wj)`

/** Not a piece of a number such as "2025-03" or "2025,50". */
const bareYear = (year: string | number) => pattern`(?<![_/.,\-])${year}(?![_/\-]|[.,]\d)`

const PERIOD_PHRASES = [
  explicitFiscalYear(YEAR),
  RELATIVE_FISCAL_YEAR,
  pattern`(?:seit|ab|im|in|vom|bis|von)\s+(?:dem\s+)?(?:\d{1,2}\.\s?)?(?:\d{1,2}\.|${MONTH})(?:\s?\d{2,4})?`,
  pattern`(?:letzte[nr]?|diese[nrms]?|vergangene[nr]?)\s+(?:woche|monat|quartal|jahr)\p{L}*`,
  // "über 2000 €" is an amount, and stays. A "seit" left behind would be searched for as a word.
  pattern`(?:(?:seit|ab|bis|(?:im|aus dem) jahr)\s+)?(?<!(?:über|ueber|unter|als|mindestens|höchstens|maximal)\s+)` +
    pattern`${bareYear(YEAR)}(?!\s?${EURO}(?!\p{L}))`,
  MONTH,
]

const wholeWords = (phrase: string, flags = '') =>
  new RegExp(pattern`(?<![\p{L}\p{N}])(?:${phrase})(?![\p{L}\p{N}])`, `iu${flags}`)

export const collapseBlanks = (text: string) => text.replace(/\s+/g, ' ').trim()

function typeWords(docType: string | undefined) {
  if (!isDocTypeId(docType)) return []
  const { label, plural, keywords } = DOC_TYPES[docType]
  return [label, plural, ...keywords.filter((word) => word.length > 3 && !word.includes(' '))]
}

function phrasesOf(kind: SearchChipKind, parsed: ParsedSearchQuery, index: number): string[] {
  const { docType, party, caseName } = parsed
  const field = parsed.fields?.[index]
  switch (kind) {
    case 'docType':
      return typeWords(docType).map((word) => `${literalPattern(word)}n?`)
    case 'party':
      return party ? [pattern`(?:(?:von|bei|vom|an|für)\s+)?${literalPattern(party)}`] : []
    case 'minAmount':
      return [pattern`${ABOVE}\s+${AMOUNT}`]
    case 'maxAmount':
      return [pattern`${BELOW}\s+${AMOUNT}`]
    case 'period':
      return PERIOD_PHRASES
    case 'caseName':
      return caseName ? [pattern`(?:(?:projekt|baustelle)\s+)?${literalPattern(caseName)}`] : []
    case 'field':
      return field
        ? [pattern`(?:mit\s+)?${literalPattern(field.phrase)}\s*[:=]?\s*${literalPattern(field.value)}`]
        : []
  }
}

/** The text with a blank in place of a chip's words. */
export const stripChipPhrase = (text: string, kind: SearchChipKind, parsed: ParsedSearchQuery, index = 0) =>
  phrasesOf(kind, parsed, index).reduce(
    (rest, phrase) => rest.replace(wholeWords(phrase, kind === 'docType' ? 'g' : ''), ' '),
    text,
  )

/** Rewrites the text so that the server reads its year as the calendar year, or as the fiscal year. */
export function applyYearChoice(text: string, year: number, mode: YearMode): string {
  const fiscalYears = [explicitFiscalYear(year), RELATIVE_FISCAL_YEAR].map((phrase) => wholeWords(phrase))
  if (mode === 'calendar')
    return collapseBlanks(fiscalYears.reduce((rest, phrase) => rest.replace(phrase, `${year}`), text))
  if (fiscalYears.some((phrase) => phrase.test(text))) return text
  return text.replace(wholeWords(bareYear(year)), `Geschäftsjahr ${year}`)
}
