/*
 * Pins down how action inputs become a request: the value each kind begins with, the choices it
 * offers, the text it leaves in the prompt and the labels reported as missing. Most cases change a
 * field or two of one input template and compare the plain result. The others cover what guests
 * may run, the limit on files and texts that lost their end.
 */
import type { ActionInput } from '@vandrel/shared'
import { builtInActionById } from '@vandrel/shared/actions'
import { describe, expect, it } from 'vitest'
import { useToast } from '@/stores/toasts'
import {
  choicesOf,
  defaultInputValues,
  firstFiles,
  isForGuests,
  lacksEnd,
  missingRequiredInputs,
  periodOptionsFor,
  previewActionPrompt,
  resolveActionPrompt,
} from './actionInputs'

const input = (kind: ActionInput['kind'], fields: Partial<ActionInput> = {}): ActionInput => ({
  kind,
  key: 'x',
  label: 'Angabe',
  required: true,
  ...fields,
})
const files = (count: number) => Array.from({ length: count }, () => new File([''], 'a'))

// A default of '' still counts as a default, since only undefined is passed over, so even a
// required period stays empty. File inputs return [] before their default is read. With two
// options the period begins at dieser-monat, because the order of the keywords decides, not that
// of the options.
it.each([
  [input('period'), 'heute'],
  [input('period', { options: ['letzter-monat', 'dieser-monat'] }), 'dieser-monat'],
  [input('period', { required: false }), ''],
  [input('period', { default: '' }), ''],
  [input('select', { options: ['A', 'B'] }), 'A'],
  [input('select', { options: ['A', 'B'], required: false }), ''],
  [input('text', { default: 'hallo' }), 'hallo'],
  [input('photo', { default: 'hallo' }), []],
])('%j begins as %j', (given, value) => {
  expect(defaultInputValues([given])).toEqual({ x: value })
})

it('leaves open whether sterile goods are released: somebody has to look at them', () => {
  const { inputs } = builtInActionById('praxis-sterilgut-freigabe')!
  expect(missingRequiredInputs(inputs, defaultInputValues(inputs))).toContain('Ergebnis')
})

it('notices a text that was shortened to fit into the request', () => {
  const letter = 'Sehr geehrte Frau Hofer, '.repeat(100)
  const action = { prompt: 'Verbessere ({wie}): {text}', inputs: [input('text', { key: 'text' })] }
  // The letter has 2500 characters and loses its end, while its first 1500 fit. The 17 has no
  // input here: not even its beginning is found in the prompt, so it doesn't count as cut.
  const isCut = (text: string) => lacksEnd(resolveActionPrompt(action, { text }), { text, wie: '17' })
  expect([isCut(letter), isCut(letter.slice(0, 1500)), isCut('')]).toEqual([true, false, false])
})

it('takes ten files, and says how many are left out', () => {
  expect(firstFiles(files(12))).toHaveLength(10)
  expect(useToast().toasts.at(-1)?.text).toContain('nicht dabei: 2')
})

it('offers guests what they can ask, not what they would have to hand in or to confirm', () => {
  expect(isForGuests({ inputs: [input('text')], produces: ['table', 'confirm'] })).toBe(true)
  expect(isForGuests({ inputs: [input('photo')], produces: ['table'] })).toBe(false)
  // The kinds are joined with commas and matched from the start: confirm is refused when it comes
  // first or right after case, while table,confirm passes above.
  for (const first of ['confirm', 'case', 'form', 'conflict_check'] as const)
    expect([first, isForGuests({ inputs: [input('text')], produces: [first, 'confirm'] })]).toEqual([
      first,
      false,
    ])
  expect(isForGuests({ inputs: [], produces: ['case', 'documents'] })).toBe(true)
})

it('offers only known periods, in their own order', () => {
  expect(periodOptionsFor({ options: ['gestern', 'immer', 'heute'] }).map(({ value }) => value)).toEqual([
    'heute',
    'gestern',
  ])
})

// The empty choice is added only to an optional input that takes a single value, even if it has a
// default.
it.each([
  [input('select', { options: ['A', 'B'] }), ['A', 'B']],
  [input('select', { options: ['A', 'B'], required: false }), ['', 'A', 'B']],
  [input('select', { options: ['A', 'B'], required: false, multiple: true }), ['A', 'B']],
  [input('period', { options: ['heute'], required: false, default: 'heute' }), ['', 'heute']],
])('%j offers %j', (given, values) => {
  expect(choicesOf(given).map(({ value }) => value)).toEqual(values)
})

// Blanks count as nothing entered, so the label stands in brackets and is reported. A period that
// can't be resolved stays as it was typed.
it.each([
  ['text', '   ', 'Zeig [Angabe]', ['Angabe']],
  ['photo', files(1), 'Zeig das angehängte Foto', []],
  ['photo', files(3), 'Zeig die 3 angehängten Fotos', []],
  ['file', files(2), 'Zeig die 2 angehängten Dateien', []],
  ['period', '2026-q2', 'Zeig im 2. Quartal 2026 (April bis Juni)', []],
  ['period', 'irgendwann', 'Zeig irgendwann', []],
] as const)('a %s of %j makes "%s"', (kind, value, prompt, missing) => {
  const inputs = [input(kind)]
  const values = { x: typeof value === 'string' ? value : [...value] }
  expect(resolveActionPrompt({ prompt: 'Zeig {x}', inputs }, values)).toBe(prompt)
  expect(missingRequiredInputs(inputs, values)).toEqual(missing)
})

describe('the example of a request', () => {
  it('leaves out what is optional', () => {
    const inputs = [input('party'), input('text', { key: 'y', required: false })]
    expect(previewActionPrompt({ prompt: 'Schreib {x}[[ wegen {y}]]', inputs })).toBe(
      'Schreib Baustoffhandel Musterstein',
    )
  })
})
