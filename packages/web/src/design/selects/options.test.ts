/*
 * Tests the pure functions behind the select lists without mounting anything: filtering and
 * grouping of options, and the moves by arrow keys, page keys and typed letters. Moves take and
 * return places in the list, which the tests turn into labels to compare.
 */
import { expect, it } from 'vitest'
import { isTypedOn, keyedOption, typedOption } from './optionMoves'
import { filterOptions, groupOptions, normalizeOptions, type SelectOption } from './selectOption'

const labels = (options: SelectOption[]) => options.map((option) => option.label)

const ALL = [
  'Bürobedarf Nord',
  'Papier',
  'Straße',
  'Brandner · 1.615,19\u00a0€',
  'DE89 3704 0044 0532',
  'Transporter HN KE 712',
]

// Papier is found by “Büro” through its description alone. Letters and digits may be joined over
// blanks and punctuation, as in “hnke712”, but “1519” and “rh” would have to begin inside a word
// and find nothing.
it.each([
  [' Büro ', ['Bürobedarf Nord', 'Papier']],
  ['   ', ALL],
  ['STRASSE', ['Straße']],
  ['nord Buero', ['Bürobedarf Nord']],
  ['straß', ['Straße']],
  ['Nord, Büro', ['Bürobedarf Nord']],
  ['1615,19', ['Brandner · 1.615,19\u00a0€']],
  ['1.615,19€', ['Brandner · 1.615,19\u00a0€']],
  ['1519', []],
  ['DE8937040044', ['DE89 3704 0044 0532']],
  ['HN-KE 712', ['Transporter HN KE 712']],
  ['hnke712', ['Transporter HN KE 712']],
  ['rh', []], // not across words
])('finds options by %j', (query, found) => {
  const options = ALL.map((label) => ({
    value: label,
    label,
    description: label === 'Papier' ? 'burobedarf' : undefined,
  }))
  expect(labels(filterOptions(options, query))).toEqual(found)
})

it('lists groups at the place of their first option', () => {
  const options = [
    { value: 'x', label: 'x', group: 'A' },
    { value: 'n', label: 'n' },
    { value: 'y', label: 'y', group: 'B' },
    { value: 'z', label: 'z', group: 'A' },
  ]
  // Starts count in the order of the groups, not of the input: A takes places 0 and 1 with x and
  // z, which moves n from 1 to 2 and y from 2 to 3.
  expect(
    groupOptions(options).map(({ heading, start, options }) => [heading, start, ...labels(options)]),
  ).toEqual([
    ['A', 0, 'x', 'z'],
    [undefined, 2, 'n'],
    ['B', 3, 'y'],
  ])
})

const dayOff = (value: string): SelectOption => ({ value, label: value, disabled: true })
/**
 * Disabled days at both ends, places 0 and 6, leave Mo at 1 and Fr at 5 as the outermost that can
 * be reached.
 */
const days: SelectOption[] = [dayOff('So'), ...normalizeOptions(['Mo', 'Di', 'Mi', 'Do', 'Fr']), dayOff('Sa')]

// From -1 nothing is active, so a key enters at the near end. PageDown from 2 passes Mi, Do and
// Fr, runs out of options before its ten steps and stays at 5.
it.each([
  ['ArrowDown', -1, 'Mo'],
  ['ArrowUp', -1, 'Fr'],
  ['ArrowDown', 5, 'Fr'],
  ['ArrowUp', 1, 'Mo'],
  ['PageDown', 2, 'Fr'],
  ['PageUp', 4, 'Mo'],
  ['Home', 3, 'Mo'],
  ['End', 3, 'Fr'],
])('leads with %s from %i to %s', (key, from, to) => {
  expect(days[keyedOption(days, from, key)!]?.label).toBe(to)
})

// One letter, also repeated, searches from the place after the current one and wraps around: “b”
// leads from Bremen to Berlin. Several different letters begin at the current option, so “be”
// stays on Berlin.
it.each([
  ['b', 'Berlin', 'Bonn'],
  ['bb', 'Bonn', 'Bremen'],
  ['b', 'Bremen', 'Berlin'],
  ['br', 'Berlin', 'Bremen'],
  ['be', 'Berlin', 'Berlin'],
  ['ö', 'Berlin', 'Oldenburg'],
  ['x', 'Berlin', undefined],
])('goes by the letters %s from %s to %s', (typed, from, to) => {
  const towns = normalizeOptions(['Berlin', 'Bonn', 'Bremen', 'Oldenburg'])
  const index = typedOption(
    towns,
    towns.findIndex((town) => town.label === from),
    typed,
  )
  expect(towns[index]?.label).toBe(to)
})

// The blank belongs to the name only if an enabled label goes on with the typed text and a blank.
// “kuche hofer” is already the whole label, so there the blank chooses.
it.each([
  ['', false],
  ['weg', true],
  ['WEG Berg', false],
  ['Küche', true],
  ['kuche hofer', false],
  ['Bad', false], // locked
])('takes the blank after %j for a part of the name: %s', (typed, isPart) => {
  const options = [
    ...normalizeOptions(['WEG Ahornweg', 'WEG Bergstraße', 'Küche Hofer']),
    dayOff('Bad Seidel'),
  ]
  expect(isTypedOn({ key: ' ' } as KeyboardEvent, options, typed)).toBe(isPart)
})
