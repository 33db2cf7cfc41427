import {
  capitalized,
  CUSTOM_ACTION_PREFIX,
  cutText,
  templatePlaceholders,
  validateActionDefinition,
  type ActionInput,
  type ActionInputKind,
} from '@vandrel/shared'
import type { ActionDetail, CustomActionPayload } from '@vandrel/shared/wire/actions'
import { changedFields, isSameValue } from '@/platform/changedFields'
import { mergedText } from '@/platform/mergedText'
import { ACTION_INPUT_KIND_META, isFileInput } from '../actionInputs'

export const LIMITS = { title: 70, description: 220, prompt: 1200, label: 60 }
const LONGEST_KEY = 36
const OWN_CATEGORY = 'eigene'

export interface ActionEditorInput {
  /** Its identity in the list: keys may be equal for a moment. */
  uid: string
  kind: ActionInputKind
  key: string
  label: string
  required: boolean
  /** The choices, separated by commas. */
  options: string
  multiple: boolean
}

/** An own action while it is written. */
export type ActionEditorModel = {
  -readonly [Field in keyof CustomActionPayload]: Field extends 'inputs'
    ? ActionEditorInput[]
    : CustomActionPayload[Field]
}

let count = 0
const newUid = () => `in${Date.now().toString(36)}${(count++).toString(36)}`

/** A title made of the request's first sentence. */
export function titleFromPrompt(prompt: string): string {
  const [first = ''] = prompt
    .replace(/\s+/g, ' ')
    .trim()
    .split(/(?<=[.!?])\s/)
  const sentence = first.replace(/[.!?]+$/, '')
  if (sentence.length <= 60) return capitalized(sentence)
  const start = cutText(sentence, 57)
  const lastSpace = start.lastIndexOf(' ')
  return `${capitalized((lastSpace > 30 ? start.slice(0, lastSpace) : start).trim())} …`
}

export const newActionModel = ({ prompt = '', title = '' } = {}): ActionEditorModel => ({
  title: title || titleFromPrompt(prompt),
  description: '',
  icon: 'wand-magic-sparkles',
  category: OWN_CATEGORY,
  prompt,
  inputs: [],
  offline: false,
  schedulable: false,
  shared: false,
  basedOn: null,
})

export function modelOfAction(action: ActionDetail): ActionEditorModel {
  const { title, description, icon, category, prompt, offline, schedulable, shared, basedOn } = action
  const inputs = action.inputs.map(({ kind, key, label, required, options = [], multiple }) => ({
    uid: newUid(),
    kind,
    key,
    label,
    required: !!required,
    options: options.join(', '),
    multiple: !!multiple,
  }))
  return {
    ...{ title, description, icon, category, prompt, inputs, offline, schedulable, shared },
    basedOn: basedOn ?? null,
  }
}

/** An own copy of an action. */
export const adaptedModel = (action: ActionDetail): ActionEditorModel => ({
  ...modelOfAction(action),
  title: cutText(`${action.title} (eigene)`, LIMITS.title),
  category: OWN_CATEGORY,
  shared: false,
  basedOn: action.id,
})

const UMLAUTS: Record<string, string> = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

/** A free key for an input: "Größe (m²)" gives `groesse_m`. */
export function deriveInputKey(label: string, taken: readonly string[] = []): string {
  const word = label
    .toLowerCase()
    .replace(/[äöüß]/g, (letter) => UMLAUTS[letter]!)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
  const key = (/^[a-z]/.test(word) ? word : `eingabe${word && `_${word}`}`).slice(0, LONGEST_KEY)
  let free = key
  for (let number = 2; taken.includes(free); number++) free = `${key}_${number}`
  return free
}

export function newEditorInput(
  kind: ActionInputKind,
  inputs: readonly ActionEditorInput[],
): ActionEditorInput {
  const { label } = ACTION_INPUT_KIND_META[kind]
  const key = deriveInputKey(
    label,
    inputs.map((input) => input.key),
  )
  const options = kind === 'select' ? 'Ja, Nein' : ''
  return { uid: newUid(), kind, key, label, required: true, options, multiple: false }
}

const splitOptions = (options: string) =>
  options
    .split(',')
    .map((option) => option.trim())
    .filter(Boolean)

const payloadInput = (input: ActionEditorInput): ActionInput => ({
  kind: input.kind,
  key: input.key,
  label: input.label.trim(),
  required: input.required,
  ...(input.kind === 'select' && { options: splitOptions(input.options) }),
  ...(isFileInput(input) && input.multiple && { multiple: true }),
})

export function payloadOf(model: ActionEditorModel): CustomActionPayload {
  const title = model.title.trim()
  return {
    ...model,
    title,
    description: model.description.trim() || title,
    prompt: model.prompt.trim(),
    inputs: model.inputs.map(payloadInput),
  }
}

/**
 * Actions are saved as a whole: what was changed in the editor is laid over the action as it is `now`. A request that was
 * changed on another device as well holds both, with the inputs that it names. `tried` was sent since without an answer.
 */
export function changedAction(
  opened: CustomActionPayload,
  entered: CustomActionPayload,
  now: CustomActionPayload,
  tried: string[],
): CustomActionPayload {
  const changed = { ...now, ...changedFields(opened, entered, ['prompt', 'inputs']) }
  if (changed.prompt === now.prompt || isSameValue(now.prompt, opened.prompt)) return changed
  const prompt = mergedText(entered.prompt, now.prompt, opened.prompt, tried)
  const theirs = now.inputs.filter(({ key }) => !entered.inputs.some((input) => input.key === key))
  const named = templatePlaceholders(prompt)
  const inputs = [...entered.inputs, ...theirs].filter(
    (input) => named.includes(input.key) || isFileInput(input),
  )
  return { ...changed, prompt, inputs }
}

/** What stands in the way of saving, in German. */
export function problemsOf(payload: CustomActionPayload): string[] {
  const id = `${CUSTOM_ACTION_PREFIX}entwurf`
  return validateActionDefinition({ ...payload, id, branches: 'all', produces: [] }, { lenient: true }).map(
    (problem) => problem.slice(`${id}: `.length),
  )
}

export const placeholdersWithoutInput = ({ prompt, inputs }: ActionEditorModel) =>
  templatePlaceholders(prompt).filter((key) => !inputs.some((input) => input.key === key))

export const withoutPlaceholder = (prompt: string, key: string) =>
  prompt.replace(new RegExp(`\\s?\\{${key}\\}`, 'g'), '')

/** At the cursor: a word before it keeps its distance, an opening bracket or a new line doesn't. */
export const withPlaceholderAfter = (text: string, key: string) =>
  `${text}${/[\p{L}\p{N}}:;,.!?]$/u.test(text) ? ' ' : ''}{${key}}`

export const withPlaceholderAtEnd = (prompt: string, key: string) =>
  `${prompt.trimEnd()} {${key}}`.trimStart()
