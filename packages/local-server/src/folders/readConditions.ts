import { isRecord, type SmartQuery } from '@vandrel/shared'
import { invalid } from '../http/refusal'

type Test = (value: unknown) => boolean
export type Shape<Conditions> = { readonly [Key in keyof Conditions]-?: Test }

export const isText: Test = (value) => typeof value === 'string'
export const isNumber: Test = (value) => typeof value === 'number'
const isTrue: Test = (value) => value === true
export const isTexts: Test = (value) => Array.isArray(value) && value.every(isText)

const SEARCH: Shape<SmartQuery> = {
  docTypes: isTexts,
  direction: isText,
  unpaid: isTrue,
  status: isTexts,
  deadlineKinds: isTexts,
  dueWithinDays: (value) => Number.isInteger(value) && Math.abs(value as number) <= 3650,
  tags: isTexts,
  anyTags: isTexts,
  notTags: isTexts,
  partyName: isText,
  minAmount: isNumber,
  maxAmount: isNumber,
  from: isText,
  to: isText,
  caseId: isText,
  folderIds: isTexts,
  text: isText,
  fields: (value) => Array.isArray(value) && value.every((one) => isRecord(one) && isText(one.key)),
}

/**
 * The conditions that are filled in, or null when there are none or one can't be applied. They are kept and
 * applied to every document, so a wrong one would close the whole archive.
 */
export function readConditions<Conditions>(value: unknown, shape: Shape<Conditions>): Conditions | null {
  const filled = Object.entries(isRecord(value) ? value : {}).filter(([, condition]) => !isEmpty(condition))
  const tests = new Map(Object.entries<Test>(shape)) // what this server doesn't apply has none, and is only kept
  const isSound = filled.every(([key, condition]) => tests.get(key)?.(condition) ?? true)
  return isSound && filled.length > 0 ? (Object.fromEntries(filled) as Conditions) : null
}

const isEmpty = (value: unknown) =>
  value == null || value === '' || value === false || (Array.isArray(value) && value.length === 0)

export function readSavedSearch(value: unknown): SmartQuery {
  const query = readConditions(value, SEARCH)
  if (!query) {
    throw invalid('smartQuery', 'Ein intelligenter Ordner braucht mindestens eine gültige Bedingung.')
  }
  return query
}
