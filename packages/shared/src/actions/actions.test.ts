/*
 * Checks which text exampleInputValue shows for an input in a prompt preview, with a row for each
 * way it can find one.
 */
import { expect, it } from 'vitest'
import { exampleInputValue } from './actions'

// The select rows show the first option and the fallback without options. The text row loses its
// leading "z. B. ", and the voice row has neither placeholder nor fixed example, so its label is
// used.
it.each([
  [{ kind: 'photo', label: 'Foto' }, 'das angehängte Foto'],
  [{ kind: 'period', label: 'Zeitraum' }, 'im Oktober 2026'],
  [{ kind: 'select', label: 'Gewerk', options: ['Dach', 'Maler'] }, 'Dach'],
  [{ kind: 'select', label: 'Gewerk' }, 'Auswahl'],
  [{ kind: 'text', label: 'Was?', placeholder: 'z. B. Abnahme um 10 Uhr' }, 'Abnahme um 10 Uhr'],
  [{ kind: 'voice', label: 'Notiz' }, 'Beispiel für Notiz'],
] satisfies [Parameters<typeof exampleInputValue>[0], string][])('shows %j as "%s"', (input, example) => {
  expect(exampleInputValue(input)).toBe(example)
})
