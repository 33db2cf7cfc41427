import {
  exampleInputValue,
  fillActionPrompt,
  PERIOD_KEYWORDS,
  resolvePeriod,
  type ActionDef,
  type ActionInput,
  type ActionInputKind,
} from '@vandrel/shared'
import { useToast } from '@/stores/toasts'
import { isFileInput } from './fileInputs'

export { isFileInput, isForGuests } from './fileInputs'

/** What is entered for each input: the files of a photo or file input, the text of any other. */
export type ActionInputValues = Record<string, string | File[]>

type PromptSource = Pick<ActionDef, 'prompt' | 'inputs'>

export const ACTION_INPUT_KIND_META: Readonly<Record<ActionInputKind, { icon: string; label: string }>> = {
  photo: { icon: 'camera', label: 'Foto' },
  file: { icon: 'file-arrow-up', label: 'Datei' },
  text: { icon: 'pen', label: 'Text' },
  voice: { icon: 'microphone', label: 'Sprache' },
  select: { icon: 'list-ul', label: 'Auswahl' },
  project: { icon: 'helmet-safety', label: 'Projekt' },
  period: { icon: 'calendar-days', label: 'Zeitraum' },
  party: { icon: 'address-book', label: 'Kontakt' },
}

export const ACTION_INPUT_KINDS = Object.keys(ACTION_INPUT_KIND_META) as ActionInputKind[]

export const isFilled = (value: string | readonly unknown[] | null | undefined) =>
  typeof value === 'string' ? value.trim() !== '' : !!value?.length

/** The periods to choose from, in the order of the keywords. */
export const periodOptionsFor = ({ options = [] }: Pick<ActionInput, 'options'>) =>
  PERIOD_KEYWORDS.filter(({ value }) => options.length === 0 || options.includes(value)).map((option) => ({
    ...option,
  }))

/** What a select or period input offers. One that is optional can be emptied again, also of its default. */
export function choicesOf(input: ActionInput) {
  const offered =
    input.kind === 'period'
      ? periodOptionsFor(input)
      : (input.options ?? []).map((option) => ({ value: option, label: option }))
  return input.required || input.multiple ? offered : [{ value: '', label: 'Keine Angabe' }, ...offered]
}

function defaultValue(input: ActionInput): string | File[] {
  if (isFileInput(input)) return []
  if (input.default !== undefined) return input.default
  if (!input.required) return ''
  if (input.kind === 'period') return periodOptionsFor(input)[0]?.value ?? ''
  return (input.kind === 'select' && input.options?.[0]) || ''
}

export const defaultInputValues = (inputs: readonly ActionInput[]): ActionInputValues =>
  Object.fromEntries(inputs.map((input) => [input.key, defaultValue(input)]))

/** The labels of the required inputs without a value. */
export const missingRequiredInputs = (inputs: readonly ActionInput[], values: ActionInputValues) =>
  inputs.filter(({ key, required }) => required && !isFilled(values[key])).map(({ label }) => label)

function promptValue(input: ActionInput, value: string | File[] | undefined, now: Date): string | null {
  if (!value || !isFilled(value)) return input.required ? `[${input.label}]` : null
  if (typeof value === 'string') {
    const text = value.trim()
    return input.kind === 'period' ? (resolvePeriod(text, now)?.label ?? text) : text
  }
  if (value.length === 1) return exampleInputValue(input)
  return `die ${value.length} angehängten ${input.kind === 'photo' ? 'Fotos' : 'Dateien'}`
}

/** The request as it will be sent, with the labels of what it still needs. */
export function resolveActionPrompt(
  { prompt, inputs }: PromptSource,
  values: ActionInputValues,
  now = new Date(),
): string {
  const filled = inputs.map((input) => [input.key, promptValue(input, values[input.key], now)])
  return fillActionPrompt(prompt, Object.fromEntries(filled))
}

/** The request with an example for each required input. */
export function previewActionPrompt({ prompt, inputs }: PromptSource): string {
  const exampleOf = (input: ActionInput) =>
    (input.kind === 'period' && resolvePeriod(input.default ?? 'dieser-monat')?.label) ||
    exampleInputValue(input)
  const examples = inputs.filter(({ required }) => required).map((input) => [input.key, exampleOf(input)])
  return fillActionPrompt(prompt, Object.fromEntries(examples))
}

export const TOO_LONG = 'Bitte kürzer fassen – sonst kommt das Ende nicht mit.'

const lettersOf = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, '')

/** Whether a text was too long for the request, and was shortened in it. */
export function lacksEnd(prompt: string, values: Readonly<Record<string, unknown>>): boolean {
  const asked = lettersOf(prompt)
  return Object.values(values).some((value) => {
    const entered = typeof value === 'string' ? lettersOf(value) : ''
    return !asked.includes(entered) && asked.includes(entered.slice(0, 40))
  })
}

export const MOST_FILES = 10

/** A photo that was just taken may exist nowhere else: whoever took it must hear that it isn't there. */
export function firstFiles(files: File[]): File[] {
  const left = files.length - MOST_FILES
  if (left > 0) useToast().info(`Höchstens ${MOST_FILES} Dateien – nicht dabei: ${left}.`)
  return files.slice(0, MOST_FILES)
}
