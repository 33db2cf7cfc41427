import type { DocKindField } from '@vandrel/shared/wire/office'

const MOST_FIELDS = 20
const LONGEST_LABEL = 80

/**
 * The first that matches holds. What is called a number is text: contract 004711 is none of 4.711, nor is a postcode.
 * So are people: a "Mieter" is no amount, and an "Absender" no date.
 */
const TYPE_WORDS = [
  { type: 'date', words: /datum|date|bis|beginn|ende(?!r)|(?<!\p{L})ab(?![\p{L}\p{N}])/u },
  { type: 'money', words: /betrag|preis|miete(?!r)|summe|€|euro/ },
  { type: 'number', words: /(?<!postleit)zahl/ },
] as const

/** The entries of a typed list, parted by commas, semicolons or line breaks. */
export const splitList = (text: string) =>
  text
    .split(/[,;\r\n]/)
    .map((piece) => piece.trim())
    .filter(Boolean)

/** "Mieter, Beginn (Datum)": each field takes its type from its label and from the hint in parentheses. */
export const readFields = (text: string) => splitList(text).slice(0, MOST_FIELDS).map(readField)

function readField(text: string): DocKindField {
  const [, name = text, hint = ''] = /^(.*)\(([^()]*)\)$/.exec(text) ?? []
  const label = name.trim().slice(0, LONGEST_LABEL)
  const telling = `${hint} ${label}`.toLowerCase()
  return { label, type: TYPE_WORDS.find(({ words }) => words.test(telling))?.type ?? 'text' }
}
