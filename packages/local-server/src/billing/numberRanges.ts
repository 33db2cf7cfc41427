/*
 * Counts the invoice numbers of each billing type per year and checks afterwards that the
 * documents carry what was given. A stored range holds only the prefix, the first number and how
 * many were given; the next number is worked out from these, so it can be read without spending
 * it. To give one, read it with nextOf, then store the same range through countAsIssued in one
 * step with the document that carries it. gapReport rebuilds the given numbers from the same three
 * values and compares them with the finished documents.
 */
import { OUTGOING_DOC_KINDS, todayIso, type OutgoingDocKind } from '@vandrel/shared'
import type { GapReport, NumberRange } from '@vandrel/shared/wire/editor'
import { everybody, firmTable, wholeFirm, type Firm } from '../core/session'
import { editorDocs, outgoingKind } from '../editor/editorDocs'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

/** The numbers of one billing type in one year. */
interface Range {
  id: string
  billingType: OutgoingDocKind
  year: number
  prefix: string
  firstSeq: number
  issued: number
}

const ranges = firmTable<Range>('numberRanges', { visibleTo: everybody })

const SEQ_MAX = 999_999

export const thisYear = () => Number(todayIso().slice(0, 4))

/** A year that has no range yet begins at 1, with the prefix of the last one that has. */
export function rangeOf(firm: Firm, billingType: OutgoingDocKind, year = thisYear()): Range {
  const [last] = ranges(firm)
    .list((range) => range.billingType === billingType && range.year <= year)
    .sort((a, b) => b.year - a.year)
  // Otherwise the range is made up on the spot and not stored; it gets its record with the first
  // number given or the first change. With only 2023 stored, 2025 takes over the prefix of 2023
  // and starts again at 1.
  if (last?.year === year) return last
  const prefix = last?.prefix ?? outgoingKind(billingType).prefix
  return { id: `${billingType} ${year}`, billingType, year, prefix, firstSeq: 1, issued: 0 }
}

/**
 * Four digits are a minimum: 7 becomes 0007, while 12345 keeps its five.
 */
const numberAt = ({ prefix, year }: Range, seq: number) => `${prefix}-${year}-${String(seq).padStart(4, '0')}`

export function nextOf(range: Range) {
  // With firstSeq 5 and two numbers given, 5 and 6, the next is 7.
  const seq = range.firstSeq + range.issued
  return { year: range.year, seq, number: numberAt(range, seq) }
}

export const countAsIssued = (firm: Firm, range: Range) =>
  ranges(firm).put({ ...range, issued: range.issued + 1 })

export function describeRange(range: Range): NumberRange {
  const { billingType, prefix, issued } = range
  return {
    billingType,
    label: outgoingKind(billingType).label,
    prefix,
    nextNumber: nextOf(range).number,
    issued,
  }
}

/** Once a year has its first number, its start is fixed, and a new prefix waits for the next year. */
export function changeRange(firm: Firm, billingType: OutgoingDocKind, input: Input) {
  const range = rangeOf(firm, billingType)
  const firstSeq = input.has('nextSeq') ? readFirstSeq(range, input.values.nextSeq) : range.firstSeq
  // Numbers already given must keep their prefix, because gapReport builds them anew from the
  // range. A changed firstSeq can't get lost here: readFirstSeq has refused it by then if anything
  // was issued.
  const target = range.issued > 0 ? rangeOf(firm, billingType, range.year + 1) : { ...range, firstSeq }
  const prefix = input.has('prefix') ? readPrefix(firm, target, input) : target.prefix
  ranges(firm).put({ ...target, prefix })
  return rangeOf(firm, billingType)
}

function readFirstSeq({ issued }: Range, seq: unknown): number {
  if (issued > 0)
    throw invalid('nextSeq', 'In diesem Jahr sind schon Nummern vergeben. Die Startnummer steht fest.')
  if (typeof seq !== 'number' || !Number.isInteger(seq) || seq < 1 || seq > SEQ_MAX)
    throw invalid('nextSeq', 'Die Startnummer ist eine ganze Zahl von 1 bis 999.999.')
  return seq
}

function readPrefix(firm: Firm, { billingType, year }: Range, input: Input): string {
  const prefix = input.text('prefix', { label: 'Das Kürzel', max: 8 }).toUpperCase()
  if (!/^[A-ZÄÖÜ\d]+$/.test(prefix)) throw invalid('prefix', 'Das Kürzel besteht aus Buchstaben und Ziffern.')
  // Two types with one prefix would give the same numbers. The year after counts too, since
  // another type may have a new prefix waiting there; types without a stored range are compared by
  // their default.
  const owner = OUTGOING_DOC_KINDS.find(
    ({ id }) =>
      id !== billingType && [year, year + 1].some((when) => rangeOf(firm, id, when).prefix === prefix),
  )
  if (owner) throw invalid('prefix', `Dieses Kürzel hat schon die Belegart „${owner.label}“.`)
  return prefix
}

/** Gaps are numbers that were given and that no document carries; orphans are carried, but were never given. */
export function gapReport(firm: Firm, year: number): GapReport {
  // Read for the whole firm: a document that the asker may not see would otherwise look like a
  // gap.
  const issues = editorDocs(wholeFirm(firm))
    .list()
    .flatMap(({ issue }) => (issue?.year === year ? issue : []))
  const checked = OUTGOING_DOC_KINDS.map(({ id: billingType }) => {
    const range = rangeOf(firm, billingType, year)
    const given = new Set(
      Array.from({ length: range.issued }, (_, at) => numberAt(range, range.firstSeq + at)),
    )
    const carried = new Set(
      issues.filter((issue) => issue.billingType === billingType).map(({ number }) => number),
    )
    return {
      billingType,
      gaps: [...given].filter((number) => !carried.has(number)),
      orphans: [...carried].filter((number) => !given.has(number)),
    }
  })
  return {
    ok: checked.every(({ gaps, orphans }) => gaps.length + orphans.length === 0),
    year,
    ranges: checked,
  }
}
