/*
 * Gathers what is wrong with an action as German sentences, where an empty list means valid. Four
 * generators look in turn at the head fields, the inputs, the prompt, and how prompt and inputs
 * fit together; validateActionDefinition drains them, so a caller sees the faults at once instead
 * of one per attempt. The options bear on the lists of allowed values and on the place of inputs,
 * nothing else.
 */
import { resolvePeriod } from '../calendar/resolvePeriod'
import { CARD_KINDS } from '../pendro/cards'
import { ACTION_CATEGORIES } from './actionCategories'
import type { ActionDef, ActionInput } from './actions'
import { hasSoundSections, templatePlaceholders, withoutSections } from './promptTemplates'

/**
 * Two to 80 characters, the first no hyphen: "a" is too short, "a1" passes.
 */
const ACTION_ID_PATTERN = /^[a-z0-9][a-z0-9-]{1,79}$/
/**
 * Tests the form alone, not whether such an icon exists: "list-check" passes, "list--check" and
 * "Stern" don't.
 */
const ICON_NAME_PATTERN = /^[a-z0-9]+(?:-[a-z0-9]+)*$/
/**
 * Up to 40 characters, with underscores where an action's ID has hyphens.
 */
const INPUT_KEY_PATTERN = /^[a-z][a-z0-9_]{0,39}$/

/** A fixed day, so that an action is valid or not whenever it is asked. */
const PERIOD_TEST_MOMENT = new Date('2026-01-15T00:00:00Z')

export interface ActionValidationOptions {
  /** The values that are allowed; a list that isn't given is not tested. */
  branches?: readonly string[]
  roles?: readonly string[]
  jobs?: readonly string[]
  /** For users' own actions: optional inputs may stand anywhere, and photos and files need no place in the prompt. */
  lenient?: boolean
}

/**
 * No check reads the two fields left out, so a definition can be tested without them.
 */
type Definition = Omit<ActionDef, 'offline' | 'schedulable'>

/** Everything that is wrong with an action, in German; nothing for a valid one. */
export function validateActionDefinition(
  action: Definition,
  options: ActionValidationOptions = {},
): string[] {
  // The order of these four lines is the order of the messages, which the tests compare.
  return [
    ...headProblems(action, options),
    ...inputProblems(action.inputs),
    ...promptProblems(action),
    ...usageProblems(action, options),
  ].map((problem) => `${action.id || '(ohne ID)'}: ${problem}`)
}

/**
 * Blank text counts as missing, but the length is taken untrimmed, so spaces at the ends use up
 * the limit.
 */
const isMissingOrLonger = (text: string, length: number) => !text.trim() || text.length > length

/**
 * Without a known list nothing is reported; with an empty one each value is.
 */
const unknown = (what: string, values: readonly string[] = [], known?: readonly string[]) =>
  values.filter((value) => known && !known.includes(value)).map((value) => `${what} „${value}“ unbekannt`)

function* headProblems(action: Definition, allowed: ActionValidationOptions) {
  if (!ACTION_ID_PATTERN.test(action.id)) yield 'ID ungültig (Kleinbuchstaben, Ziffern, Bindestrich)'
  if (isMissingOrLonger(action.title, 70)) yield 'Titel fehlt oder ist länger als 70 Zeichen'
  if (isMissingOrLonger(action.description, 220)) yield 'Beschreibung fehlt oder ist länger als 220 Zeichen'
  if (!ICON_NAME_PATTERN.test(action.icon)) yield `Symbol „${action.icon}“ ist kein Font-Awesome-Name`
  const categories = ACTION_CATEGORIES.map(({ id }) => id)
  yield* unknown('Kategorie', [action.category], categories)
  // The word 'all' stands in place of a list and skips both checks. An empty list is a fault even
  // if the caller names no allowed trades.
  if (action.branches !== 'all') {
    if (action.branches.length === 0) yield 'keine Branche'
    yield* unknown('Branche', action.branches, allowed.branches)
  }
  yield* unknown('Rolle', action.roles, allowed.roles)
  yield* unknown('Tätigkeit', action.jobs, allowed.jobs)
  yield* unknown('Kartenart', action.produces, CARD_KINDS)
}

function* inputProblems(inputs: readonly ActionInput[]) {
  // The first input with a key passes and each later one is reported, so a key used three times
  // gives two messages.
  const seen = new Set<string>()
  for (const { kind, key, label, options = [], default: preset } of inputs) {
    if (!INPUT_KEY_PATTERN.test(key)) yield `Eingabe-Schlüssel „${key}“ ungültig`
    if (seen.has(key)) yield `Eingabe „${key}“ doppelt`
    seen.add(key)
    if (!label.trim()) yield `Eingabe „${key}“ ohne Beschriftung`
    if (kind === 'select' && options.length < 2) yield `Auswahl „${key}“ braucht mindestens zwei Optionen`
    // A period input may go without a default. One that is given must resolve: "2026-13" gives
    // null, as there is no 13th month.
    if (kind === 'period' && preset && !resolvePeriod(preset, PERIOD_TEST_MOMENT)) {
      yield `Zeitraum-Vorgabe „${preset}“ unbekannt`
    }
  }
}

function* promptProblems({ prompt, inputs }: Definition) {
  if (!prompt.trim()) yield 'Vorlage fehlt'
  if (prompt.length > 1200) yield 'Vorlage ist länger als 1.200 Zeichen'
  if (!hasSoundSections(prompt)) yield 'optionale Abschnitte [[ … ]] unvollständig oder verschachtelt'
  for (const key of templatePlaceholders(prompt)) {
    if (!inputs.some((input) => input.key === key)) yield `Platzhalter {${key}} ohne Eingabe`
  }
}

function* usageProblems({ prompt, inputs }: Definition, { lenient }: ActionValidationOptions) {
  // Two views of one prompt: the keys used anywhere, and those still there once the optional
  // sections are gone. In "{a}[[ {a}]]" the key a is in both.
  const used = templatePlaceholders(prompt)
  const outside = templatePlaceholders(withoutSections(prompt))
  for (const { kind, key, required } of inputs) {
    // The branches exclude each other, so an input gets at most one message here, and one that is
    // not used at all isn't judged by its place as well.
    if (!used.includes(key)) {
      const isAttachment = kind === 'photo' || kind === 'file'
      if (!(lenient && isAttachment)) yield `Eingabe „${key}“ kommt in der Vorlage nicht vor`
    } else if (required && !outside.includes(key)) {
      // Holds for lenient callers too: a required input must stand at least once outside the
      // sections.
      yield `Pflicht-Eingabe „${key}“ steht nur in einem optionalen Abschnitt`
    } else if (!required && outside.includes(key) && !lenient) {
      yield `freiwillige Eingabe „${key}“ gehört in einen optionalen Abschnitt [[ … ]]`
    }
  }
}
