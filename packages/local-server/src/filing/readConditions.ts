/*
 * Checks saved searches and zone rules that arrive as unknown data, and refuses them unless a
 * usable condition is filled in. Both go through one reader, which drops the blank conditions and
 * holds the rest against a table of tests. A rule passes it twice, once for each of its halves.
 */
import { isRecord } from '@vandrel/shared'
import { invalid } from '../http/refusal'
import type { ZoneRule } from '../documents/document'
import type { SavedSearch } from './savedSearch'

type Test = (value: unknown) => boolean
/**
 * Every key is required here, even an optional one, so a condition added to the type won't compile
 * until it has a test.
 */
type Shape<Conditions> = { readonly [Key in keyof Conditions]-?: Test }

const isText: Test = (value) => typeof value === 'string'
const isNumber: Test = (value) => typeof value === 'number'
/**
 * False counts as empty and is dropped before the tests run.
 */
const isTrue: Test = (value) => value === true
const isTexts: Test = (value) => Array.isArray(value) && value.every(isText)

const SEARCH: Shape<SavedSearch> = {
  docTypes: isTexts,
  direction: isText,
  unpaid: isTrue,
  status: isTexts,
  deadlineKinds: isTexts,
  dueWithinDays: isNumber,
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
const RULE_IF: Shape<ZoneRule['if']> = {
  docTypes: isTexts,
  sender: isText,
  minAmount: isNumber,
  text: isText,
}
const RULE_THEN: Shape<ZoneRule['then']> = { folderId: isText, tags: isTexts, fields: isRecord }

export const MAX_RULES = 20

/**
 * The conditions that are filled in, or null when there are none or one can't be applied. They are kept and
 * applied to every document, so a wrong one would close the whole archive.
 */
function readConditions<Conditions>(value: unknown, shape: Shape<Conditions>): Conditions | null {
  const filled = Object.entries(isRecord(value) ? value : {}).filter(([, condition]) => !isEmpty(condition))
  const tests = new Map(Object.entries<Test>(shape)) // what this server doesn't apply has none, and is only kept
  // One failing condition rejects the whole set: a text beside a minAmount of "5" gives null, not
  // a search by text alone.
  const isSound = filled.every(([key, condition]) => tests.get(key)?.(condition) ?? true)
  return isSound && filled.length > 0 ? (Object.fromEntries(filled) as Conditions) : null
}

/**
 * Zero is not empty, so a minAmount of 0 stays a condition.
 */
const isEmpty = (value: unknown) =>
  value == null || value === '' || value === false || (Array.isArray(value) && value.length === 0)

export function readSavedSearch(value: unknown): SavedSearch {
  const query = readConditions(value, SEARCH)
  if (!query) {
    throw invalid('smartQuery', 'Ein intelligenter Ordner braucht mindestens eine gültige Bedingung.')
  }
  return query
}

export function readZoneRules(value: unknown): ZoneRule[] {
  // Too many rules, or no list at all, end in the same refusal as a broken rule. An empty list
  // passes and means no rules.
  const rules = Array.isArray(value) && value.length <= MAX_RULES ? value.map(readZoneRule) : [null]
  if (rules.includes(null)) throw invalid('rules', 'Jede Regel braucht eine Bedingung und eine Folge.')
  return rules as ZoneRule[]
}

function readZoneRule(rule: unknown): ZoneRule | null {
  const given = isRecord(rule) ? rule : {}
  const conditions = readConditions(given.if, RULE_IF)
  const consequences = readConditions(given.then, RULE_THEN)
  return conditions && consequences && { if: conditions, then: consequences }
}
