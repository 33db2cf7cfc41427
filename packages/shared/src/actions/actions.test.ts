import { expect, it } from 'vitest'
import { exampleInputValue, type ActionInput } from './actions'

it.each([
  [{ kind: 'photo', label: 'Foto' }, 'das angehängte Foto'],
  [{ kind: 'period', label: 'Zeitraum' }, 'im Oktober 2026'],
  [{ kind: 'select', label: 'Gewerk', options: ['Dach', 'Maler'] }, 'Dach'],
  [{ kind: 'select', label: 'Gewerk' }, 'Auswahl'],
  [{ kind: 'voice', label: 'Notiz' }, 'Beispiel für Notiz'],
] satisfies [Pick<ActionInput, 'kind' | 'label' | 'options'>, string][])(
  'shows %j as "%s"',
  (input, example) => {
    expect(exampleInputValue(input)).toBe(example)
  },
)
