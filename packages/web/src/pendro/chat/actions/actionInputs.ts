/*
 * Turns the inputs that an action declares, and what was typed or chosen for them, into what a
 * form needs: starting values, the inputs still missing, the values worth keeping, the files and
 * readable labels. Typed values and files lie in two separate records, both under the input's key.
 * No function changes the records or lists it was given.
 */
import { resolvePeriod, type ActionInput } from '@vandrel/shared'
import { firstFiles, isFileInput, isFilled } from '@/automation/actions/actionInputs'

export type InputValue = string | string[]
export type InputValues = Record<string, InputValue>
export type InputFiles = Record<string, File[]>
export type InputLabels = Record<string, string>

export const defaultValues = (inputs: readonly ActionInput[]): InputValues =>
  Object.fromEntries(inputs.flatMap((input) => (input.default ? [[input.key, input.default]] : [])))

export const missingInputs = (inputs: readonly ActionInput[], values: InputValues, files: InputFiles) =>
  inputs.filter((input) => input.required && !isFilled((isFileInput(input) ? files : values)[input.key]))

export const keptValues = (values: InputValues): InputValues =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => isFilled(value)))

export const chosenFiles = (inputs: readonly ActionInput[], files: InputFiles) =>
  inputs.filter(isFileInput).flatMap(({ key }) => files[key] ?? [])

export function withFiles({ multiple }: ActionInput, held: File[], chosen: File[]): File[] {
  if (chosen.length === 0) return held
  // Only an explicit `false` means a single file, and then the first new one replaces what was
  // held. When `multiple` is undefined, the new files go behind the held ones.
  return multiple === false ? chosen.slice(0, 1) : firstFiles([...held, ...chosen])
}

/** The values as a person would say them: for the prompt that the device fills when the server is out of reach. */
export function displayLabels(
  inputs: readonly ActionInput[],
  values: InputValues,
  projects: readonly { id: string; name: string }[],
  now = new Date(),
): InputLabels {
  function labelOf({ kind }: ActionInput, value: InputValue) {
    const text = Array.isArray(value) ? value.join(', ') : value.trim()
    // A project that isn't in the list keeps its id as the label, just as a period that can't be
    // resolved keeps its text.
    if (kind === 'project') return projects.find(({ id }) => id === text)?.name ?? text
    return kind === 'period' ? (resolvePeriod(text, now)?.label ?? text) : text
  }
  return Object.fromEntries(
    inputs.flatMap((input) => {
      const value = values[input.key]
      return value && isFilled(value) ? [[input.key, labelOf(input, value)]] : []
    }),
  )
}
