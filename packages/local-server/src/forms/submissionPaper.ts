/*
 * Turns the values of a filled-in form into the letter from which its PDF is printed. Visible
 * fields are walked in the order of the schema: plain answers gather in a two-column table, while
 * lists of rows and pictures get a heading and a block of their own. `answerText` puts a single
 * value into German words, and the facts shown in the archive use it as well, so paper and archive
 * read alike.
 */
import {
  asRows,
  dateRangeKey,
  evalComputedField,
  formatEur,
  formatIsoDate,
  formatQuantity,
  isCompleteRange,
  isFieldVisible,
  type FormField,
  type FormLevel,
  type FormTemplate,
  type FormValues,
  type WorkdayCounts,
} from '@vandrel/shared'
import { companyOf } from '../company/company'
import type { Firm } from '../core/session'
import type { Block, Letter } from '../pdf/writeLetters'

interface Filling {
  schema: FormTemplate
  values: FormValues
  /** The federal state whose holidays count. */
  state: string
  counts: WorkdayCounts
  /** Who filled it in, and when, in German. */
  signature: string
}

const PICTURE = /^data:image\//

/** What is printed of a filled-in form: every answer, its photos and its signatures. */
export function paperOf(firm: Firm, { schema, values, state, counts, signature }: Filling): Letter {
  const { name, street, zip, city, phone } = companyOf(firm)
  // Empty parts drop out together with their separator: without a street, only "zip city" is left,
  // with no dot before it.
  const address = [street, [zip, city].filter(Boolean).join(' ')].filter(Boolean).join(' · ')
  const textOf = (field: FormField, level: FormLevel, own: FormValues) =>
    field.computed
      ? (evalComputedField(field.computed, level, own, state, counts).text ?? '')
      : answerText(field, own[field.key])

  const blocks: Block[] = []
  let answers: string[][] = []
  // Called before each block that stands by itself, so that the answers collected so far are
  // printed above it. A fresh array is assigned instead of emptying the old one, which the pushed
  // block still holds.
  function closeTable() {
    if (answers.length > 0)
      blocks.push({ kind: 'table', rows: answers, hasHead: false, shares: [36, 64], figures: [] })
    answers = []
  }

  for (const field of schema.fields.filter((one) => isFieldVisible(one, values))) {
    const value = values[field.key]
    const { label, type } = field
    // A list without rows falls through to the last branch, yields no text there and is left out.
    if (type === 'rows' && asRows(value).length > 0) {
      closeTable()
      const columns = field.columns ?? []
      // Within a row the columns act as the form and the row as its values, so a computed column
      // reckons with the cells of its own row.
      const rows = asRows(value).map((row) =>
        columns.map((column) => textOf(column, { fields: columns }, row)),
      )
      const figures = columns.flatMap((column, at) => (isFigure(column) ? [at] : []))
      blocks.push(
        { kind: 'text', text: label, level: 3 },
        { kind: 'table', rows: [columns.map((column) => column.label), ...rows], hasHead: true, figures },
      )
    } else if (typeof value === 'string' && PICTURE.test(value)) {
      closeTable()
      blocks.push(
        { kind: 'text', text: label, level: 3 },
        { kind: 'picture', src: value, alt: label, percent: type === 'signature' ? 40 : 75 },
      )
    } else {
      const text = textOf(field, schema, values)
      if (text) answers.push([label, text])
    }
  }
  // Without this, answers after the last picture or list would be lost.
  closeTable()

  return {
    title: schema.title,
    firm: { name, address, contact: phone ? `Tel. ${phone}` : '' },
    window: null,
    dateLine: signature,
    subject: schema.title,
    blocks,
    footer: [name, schema.title].join(' · '),
    watermark: null,
  }
}

const isFigure = ({ type }: FormField) => type === 'number' || type === 'money'

export function answerText({ type }: FormField, value: unknown): string {
  // Comes first, as an untouched checkbox has no value and still has to read "Nein".
  if (type === 'checkbox') return value === true ? 'Ja' : 'Nein'
  if (typeof value === 'number') return type === 'money' ? formatEur(value) : formatQuantity(value)
  if (isCompleteRange(value)) return dateRangeKey(value).split('|').map(formatIsoDate).join(' – ')
  if (typeof value !== 'string') return ''
  // Must precede the check for signatures: a drawn one is a picture too and would otherwise be
  // printed as typed text.
  if (PICTURE.test(value)) return 'Siehe Dokument'
  if (type === 'signature') return `${value} (getippte Unterschrift)`
  return type === 'date' ? formatIsoDate(value) : value
}
