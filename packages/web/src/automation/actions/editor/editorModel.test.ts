/*
 * Checks the steps between an action, the model that the editor works on and the payload that is
 * saved. Keys and titles are derived from free text, so their cases sit at the limits of length
 * and alphabet. The last group keeps the placeholders of a prompt and the list of inputs in step.
 */
import { describe, expect, it } from 'vitest'
import { actionOf } from '@/testing/actions'
import {
  adaptedModel,
  deriveInputKey,
  newActionModel,
  newEditorInput,
  payloadOf,
  placeholdersWithoutInput,
  problemsOf,
  titleFromPrompt,
  withoutPlaceholder,
  withPlaceholderAfter,
} from './editorModel'

it.each([
  ['Größe (m²)', 'groesse_m'],
  ['2. Adresse', 'eingabe_2_adresse'],
  ['Café-Name', 'cafe_name'],
  ['€', 'eingabe'],
])('names the input "%s" %s', (label, key) => {
  expect(deriveInputKey(label)).toBe(key)
  // With the key and its _2 both taken, counting goes on to _3.
  expect(deriveInputKey(label, [key, `${key}_2`])).toBe(`${key}_3`)
})

// Sentences over 60 characters are cut to 57 and then back to the last blank, if that lies beyond
// position 30. The fifth Rechnung ends at 49, so five remain; the row of x has no blank and keeps
// all 57.
it.each([
  ['', ''],
  [
    'erstelle eine Übersicht  aller Rechnungen. Danach sortiere sie.',
    'Erstelle eine Übersicht aller Rechnungen',
  ],
  [`prüf ${'Rechnung '.repeat(12)}`, 'Prüf Rechnung Rechnung Rechnung Rechnung Rechnung …'],
  ['x'.repeat(100), `X${'x'.repeat(56)} …`],
])('makes a title of the request "%s"', (prompt, title) => {
  expect(titleFromPrompt(prompt)).toBe(title)
})

it('adapts an action as an own copy, without defaults that the editor can’t show', () => {
  const period = { kind: 'period', key: 'z', label: 'Z', required: false, default: 'heute' } as const
  const action = actionOf('bau', { title: 'B'.repeat(69), category: 'mail', shared: true, inputs: [period] })
  // The suffix is cut at 70 characters, which leaves 69 letters and a blank that payloadOf trims
  // later. The default is lost because the model has no field for it.
  const model = adaptedModel({ ...action, prompt: 'Zeig[[ {z}]]', basedOn: null })
  expect(model).toMatchObject({
    title: `${'B'.repeat(69)} `,
    category: 'eigene',
    shared: false,
    basedOn: 'bau',
  })
  expect(payloadOf(model).inputs).toEqual([{ kind: 'period', key: 'z', label: 'Z', required: false }])
})

describe('a request and its inputs', () => {
  const draft = newActionModel({ prompt: 'Ruf {kunde} an' })
  // The part after the comma is empty and dropped, so 'Ja,' counts as one option.
  const withSelect = { ...draft, inputs: [{ ...newEditorInput('select', []), key: 'kunde', options: 'Ja,' }] }

  it.each([
    [draft, ['Platzhalter {kunde} ohne Eingabe']],
    [withSelect, ['Auswahl „kunde“ braucht mindestens zwei Optionen']],
    [{ ...draft, prompt: 'Los', inputs: [newEditorInput('photo', [])] }, []],
  ])('that don’t fit are told (%#)', (model, problems) => {
    expect(problemsOf(payloadOf(model))).toEqual(problems)
  })

  it('lose a place together with the blank before it', () => {
    expect(placeholdersWithoutInput(draft)).toEqual(['kunde'])
    expect(withoutPlaceholder('Fasse {text} zusammen', 'text')).toBe('Fasse zusammen')
    const starts = ['Fasse', 'Fasse ', 'Fasse zusammen:\n', 'Fasse (']
    expect(starts.map((start) => withPlaceholderAfter(start, 'a'))).toEqual([
      'Fasse {a}',
      'Fasse {a}',
      'Fasse zusammen:\n{a}',
      'Fasse ({a}',
    ])
  })
})
