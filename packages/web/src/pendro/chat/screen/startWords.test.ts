/*
 * Checks the greeting at the edges of the parts of the day, the choice of suggestions and the
 * split of the start cards. Each time is passed in, so the clock plays no part.
 */
import { makeCard } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { splitStartCards } from './startCards'
import { greetingFor, startSuggestions } from './startWords'

/**
 * Without a zone the time is read as local, which matches getHours wherever the test runs.
 */
const at = (time: string) => new Date(`2026-03-02T${time}`)

it.each([
  ['04:59', '', 'du', 'Noch wach?'],
  ['05:00', ' ', 'du', 'Guten Morgen!'],
  ['10:59', ' Miriam Kessler ', 'du', 'Guten Morgen, Miriam'],
  ['13:59', 'Miriam Kessler', 'sie', 'Hallo, Miriam Kessler'],
  ['14:00', 'Miriam', 'du', 'Guten Tag, Miriam'],
  ['22:59', 'Miriam', 'du', 'Guten Abend, Miriam'],
  ['23:00', 'Miriam Kessler', 'du', 'Noch wach, Miriam?'],
] as const)('greets at %s "%s" (%s)', (time, name, salutation, greeting) => {
  expect(greetingFor(name, salutation, at(time))).toBe(greeting)
})

// The question about what "uns" needs drops out, and "Ausgaben dieses Jahr" isn't repeated from
// the built-in list. `constructor` is a key that objects inherit; it must lead to the standard
// layout.
it.each([
  [
    'chef',
    '08:00',
    ['Ausgaben dieses Jahr', 'Was braucht uns heute?'],
    ['Ausgaben dieses Jahr', 'Welche Freigaben warten?', 'Was ist diese Woche fällig?'],
  ],
  ['feld', '23:30', [], ['Mängel aufnehmen']],
  ['constructor', '12:00', [' ', ' was kannst du? '], ['was kannst du?']],
])('suggests for the layout %s at %s', (layout, time, ofServer, suggestions) => {
  expect(startSuggestions(layout, ofServer, at(time))).toEqual(suggestions)
})

it('keeps all but the overview for later, and of many deadlines the first three', () => {
  const { top, further } = splitStartCards([
    makeCard('deadlines', { deadlineIds: [...'abcdefg'] }),
    makeCard('briefing', {}),
    makeCard('deadlines', { deadlineIds: ['a'], total: 12 }),
  ])
  expect(top).toMatchObject([{ kind: 'briefing' }])
  expect(further).toMatchObject([
    { deadlineIds: [...'abc'], total: 7 },
    { deadlineIds: ['a'], total: 12 },
  ])
})
