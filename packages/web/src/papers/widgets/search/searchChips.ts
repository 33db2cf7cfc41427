/*
 * Turns a parsed search query into labelled chips, and takes a single chip out of the search text
 * again. Removal first strips the chip's words from what was typed; if that changes nothing, the
 * sentence is rebuilt from the remaining chips and the free text. Both ways rest on
 * `parsedQueryChips`, whose order is also the order of the rebuilt sentence.
 */
import {
  DOC_TYPES,
  formatAmountShort,
  formatIsoDate,
  GERMAN_MONTHS,
  isDocTypeId,
  monthLength,
  parseIsoDay,
  type Tone,
} from '@vandrel/shared'
import type { ParsedSearchQuery } from '@vandrel/shared/wire/search'
import { collapseBlanks, stripChipPhrase, type SearchChipKind } from './searchPhrases'

/** One thing that the server understood of a search sentence. */
export interface SearchQueryChip {
  kind: SearchChipKind
  /** Of a field chip: its place among the fields. */
  index?: number
  label: string
  tone: Tone
}

export function parsedQueryChips(parsed: ParsedSearchQuery | null | undefined): SearchQueryChip[] {
  if (!parsed) return []
  const { docType, party, minAmount, maxAmount, from, to, caseName, fields, yearChoice } = parsed
  const chips: SearchQueryChip[] = []
  const add = (kind: SearchChipKind, label: string, tone: Tone) => chips.push({ kind, label, tone })

  if (docType) add('docType', isDocTypeId(docType) ? DOC_TYPES[docType].plural : docType, 'yellow')
  if (party) add('party', `von ${party}`, 'teal')
  // Compared with null, so that a limit of 0 still gets its chip.
  if (minAmount != null) add('minAmount', `über ${formatAmountShort(minAmount)}`, 'violet')
  if (maxAmount != null) add('maxAmount', `unter ${formatAmountShort(maxAmount)}`, 'violet')
  if (from || to) {
    const fiscalLabel =
      yearChoice?.active === 'fiscal' && yearChoice.fiscal.label.replace('Geschäftsjahr', 'WJ')
    // `fiscalLabel` is false or undefined unless the fiscal year is active; the dates then make
    // the label.
    add('period', fiscalLabel || periodChipLabel(from, to), 'gray')
  }
  if (caseName) add('caseName', caseName, 'teal')
  fields?.forEach(({ label, value }, index) =>
    chips.push({ kind: 'field', index, label: `${label}: ${value}`, tone: 'violet' }),
  )
  return chips
}

export function periodChipLabel(from?: string | null, to?: string | null): string {
  if (!from) return to ? `bis ${formatIsoDate(to)}` : ''
  if (!to) return `seit ${formatIsoDate(from)}`
  const isOneYear = from.slice(0, 4) === to.slice(0, 4)
  // Within one year the first date loses its year: '01.02.2028' is cut after six characters to
  // '01.02.'.
  const first = formatIsoDate(from).slice(0, isOneYear ? 6 : undefined)
  return wholeYear(from, to) ?? wholeMonth(from, to) ?? `${first} – ${formatIsoDate(to)}`
}

function wholeYear(from: string, to?: string) {
  const year = from.slice(0, 4)
  return from === `${year}-01-01` && to === `${year}-12-31` ? year : null
}

function wholeMonth(from: string, to: string) {
  const first = parseIsoDay(from)
  // The first eight characters of `from` are '2028-02-'; with the month's length, 29, they make
  // the only end that counts as a whole month.
  const isWhole = first?.d === 1 && to === `${from.slice(0, 8)}${monthLength(first.y, first.m)}`
  return isWhole ? `${GERMAN_MONTHS[first.m - 1]} ${first.y}` : null
}

/** The search text without a chip. No filter is hidden: what stands in the field is always the whole query. */
export function removeChipFromQuery(
  text: string,
  parsed: ParsedSearchQuery,
  kind: SearchChipKind,
  index = 0,
): string {
  const stripped = collapseBlanks(stripChipPhrase(text, kind, parsed, index))
  // Both sides have their blanks collapsed, so a double blank alone does not pass for a removed
  // phrase.
  return stripped === collapseBlanks(text) ? rebuildSearchText(parsed, kind, index) : stripped
}

/** A sentence of all that was understood but one chip, for when its words can't be found in what was typed. */
export function rebuildSearchText(parsed: ParsedSearchQuery, kind: SearchChipKind, index = 0): string {
  const { from, to, fields, text } = parsed

  function wordsOf(chip: SearchQueryChip) {
    // A whole year stays a bare year, any other period is written from its start as 'seit …'.
    // Without a start the result is empty, and `join` turns it into a blank that is collapsed
    // below.
    if (chip.kind === 'period') return from && (wholeYear(from, to) ?? periodChipLabel(from))
    const field = chip.kind === 'field' && fields?.[chip.index ?? 0]
    return field ? `${field.phrase} ${field.value}` : chip.label
  }

  const kept = parsedQueryChips(parsed).filter(
    (chip) => chip.kind !== kind || (chip.index ?? index) !== index,
  )
  return collapseBlanks([...kept.map(wordsOf), text].join(' '))
}
