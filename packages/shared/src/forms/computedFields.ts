/*
 * Evaluates the small formulas of computed form fields against what has been entered. An
 * expression is tried as a sum first; otherwise it is read as a call that counts the days of a
 * date range. Counts from the server, looked up by the key of the range, take precedence over
 * local ones. Nothing is stored here: each result follows from the arguments alone.
 */
import { countCalendarDays, countWorkdays, DEFAULT_FEDERAL_STATE } from '../calendar/holidays'
import { formatEur, formatNumber } from '../money/germanFormat'
import {
  asRows,
  dateRangeKey,
  fieldNumber,
  isCompleteRange,
  isDateRange,
  isFieldVisible,
  type FormLevel,
  type FormValues,
} from './formValues'

/** Both are null when nothing can be worked out. */
export interface ComputedResult {
  value: number | null
  text: string | null
}

/** Working days as the server counted them, and whose holidays it used. */
export interface WorkdayCount {
  workdays: number
  stateName: string
}

/**
 * One shared object for every failure, so callers must not write to it.
 */
const NO_RESULT: Readonly<ComputedResult> = { value: null, text: null }
const SUM = /^\s*sum\s*\(([^)]*)\)\s*$/i
/**
 * Takes one argument or none, as in "workdays()".
 */
const CALL = /^\s*(\w+)\s*\(\s*(?:([\w.-]+)\s*)?\)\s*$/
const COLUMN = /^([a-z][a-z0-9_]*)\.([a-z][a-z0-9_]*)$/

/** The field or column that a part of a sum names, and its values. */
function summand(part: string, { fields }: FormLevel, values: FormValues) {
  // A part without a matching dot form is a field key as a whole: "fahrt" leaves columnKey
  // undefined.
  const [, key = part, columnKey] = COLUMN.exec(part) ?? []
  const field = fields.find((one) => one.key === key)
  // The field is returned even so, because its type still decides whether the sum is shown as
  // money.
  if (field && !isFieldVisible(field, values)) return { field, entries: [] } // nor is it sent
  if (!columnKey) return { field, entries: [values[key]] }
  return {
    field: field?.columns?.find((column) => column.key === columnKey),
    entries: asRows(values[key]).map((row) => row?.[columnKey]),
  }
}

function evalSum(list: string, schema: FormLevel, values: FormValues): ComputedResult {
  // Empty parts, as after a trailing comma, are skipped.
  const summands = list
    .split(',')
    .flatMap((part) => (part.trim() ? summand(part.trim(), schema, values) : []))
  // Entries that can't be read as a number count as 0.
  const total = summands
    .flatMap(({ field, entries }) => entries.map((entry) => fieldNumber(entry, field?.type) ?? 0))
    .reduce((sum, number) => sum + number, 0)
  // Two decimals for every sum, whether money or not: 3.125 becomes 3.13.
  const value = Math.round(total * 100) / 100
  return {
    value,
    text: summands.some(({ field }) => field?.type === 'money') ? formatEur(value) : formatNumber(value),
  }
}

/** The server's counts by the `dateRangeKey` of their ranges. */
export type WorkdayCounts = Readonly<Record<string, WorkdayCount>>

/** Works out `sum(…)`, `workdays(…)` or `days(…)`. */
export function evalComputedField(
  expression: string | null | undefined,
  schema: FormLevel,
  values: FormValues,
  state: string = DEFAULT_FEDERAL_STATE,
  serverCounts: WorkdayCounts = {},
): ComputedResult {
  const sum = SUM.exec(expression ?? '')
  if (sum) return evalSum(sum[1] ?? '', schema, values)

  const [, word = '', argument] = CALL.exec(expression ?? '') ?? []
  const rangeKeys = schema.fields.filter(({ type }) => type === 'daterange').map(({ key }) => key)
  // An argument that doesn't hold a date range is passed over for the form's own ranges, in field
  // order. Only the first range found is considered; if it isn't complete, there is no result.
  const range = (argument ? [argument, ...rangeKeys] : rangeKeys).map((key) => values[key]).find(isDateRange)
  if (!isCompleteRange(range)) return NO_RESULT

  if (word.toLowerCase() === 'days') {
    const value = countCalendarDays(range.from, range.to)
    return { value, text: `${value} ${value === 1 ? 'Kalendertag' : 'Kalendertage'}` }
  }
  if (word.toLowerCase() !== 'workdays') return NO_RESULT
  const counted = serverCounts[dateRangeKey(range)]
  // With ??, a server count of 0 still stands.
  const value = counted?.workdays ?? countWorkdays(range.from, range.to, state)
  const holidays = counted ? `(Feiertage ${counted.stateName})` : '(Feiertage geprüft)'
  return { value, text: `${value} ${value === 1 ? 'Arbeitstag' : 'Arbeitstage'} ${holidays}` }
}

/** The keys of the date ranges whose days some computed field already counts. */
export function computedDependencies({ fields }: FormLevel): Set<string> {
  const firstRange = fields.find(({ type }) => type === 'daterange')?.key
  return new Set(
    fields.flatMap(({ computed }) => {
      if (!computed || /^\s*sum\s*\(/i.test(computed)) return []
      // Empty parentheses stand for the form's first date range. Without one, the empty array adds
      // nothing to the set.
      return (/\(([^)]*)\)/.exec(computed)?.[1]?.trim() || firstRange) ?? []
    }),
  )
}
