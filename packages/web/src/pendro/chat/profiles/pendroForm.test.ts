/*
 * Checks the validation of the profile form, the summary of its instructions and the short name of
 * a profile.
 */
import { knowHowShortName } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { emptyProfileForm, instructionsSummary, profileToForm, validateProfileForm } from './pendroForm'

// The name is measured trimmed, so 60 letters between two spaces pass. The greeting is measured as
// typed, so 301 spaces are too many.
it.each([
  [{ name: '   ' }, { name: 'Bitte gib dem Fachwissen einen Namen.' }],
  [{ name: 'x'.repeat(61) }, { name: 'Höchstens 60 Zeichen.' }],
  [{ name: ` ${'x'.repeat(60)} ` }, {}],
  [{ name: 'Miete', greeting: ' '.repeat(301) }, { greeting: 'Höchstens 300 Zeichen.' }],
])('checks the form %#', (typed, errors) => {
  expect(validateProfileForm({ ...emptyProfileForm(), ...typed })).toEqual(errors)
})

it('can save a profile whose stored colour is malformed', () => {
  const form = profileToForm({ ...emptyProfileForm(), id: 'a', name: 'Miete', color: 'gelb' })
  expect(validateProfileForm(form)).toEqual({})
})

// The summary ends at the first sentence or line, though not at the dot in 1.000. A run of 200
// letters is cut to 109 and an ellipsis, 110 characters in all.
it.each([
  ['Prüfe Rechnungen. Melde Abweichungen.', 'Prüfe Rechnungen.'],
  [' Beträge über 1.000 €\nmelden. Danke', 'Beträge über 1.000 €'],
  ['x'.repeat(200), `${'x'.repeat(109)}…`],
])('sums up instructions %#', (text, summary) => {
  expect(instructionsSummary(text)).toBe(summary)
})

it.each([
  ['Vermieter-Pendro', 'Vermieter'],
  ['Fachwissen Kanzlei', 'Kanzlei'],
  ['Pendro', 'Pendro'],
])('calls the profile %s %s', (name, short) => {
  expect(knowHowShortName(name)).toBe(short)
})
