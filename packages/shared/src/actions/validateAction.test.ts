/*
 * Starts from one valid definition, lays small changes over it and compares the messages that come
 * back. The first test pins down wording and order of the messages together; the later tables vary
 * the prompt and its inputs to probe optional sections and the place of placeholders. Calls
 * without options stand for the strict rules, those with lenient for the milder ones.
 */
import { expect, it } from 'vitest'
import { defineActions, makeInput, optionalInput } from './actionKit'
import type { ActionDef } from './actions'
import { validateActionDefinition } from './validateAction'

/**
 * The title has exactly 70 characters, so the base definition sits on the limit; the 71 of the
 * first test is the shortest that fails.
 */
const [valid] = defineActions(
  ['bau'],
  [
    {
      id: 'probe',
      title: 'x'.repeat(70),
      icon: 'list-check',
      category: 'schreiben',
      description: 'Kurz.',
      prompt: 'Los',
    },
  ],
) as [ActionDef]

/**
 * The spread is shallow: inputs given in the changes replace the whole list. With an empty ID the
 * prefix is another one and stays, which is why the first test adds it to what it expects.
 */
const problemsOf = (changes: Partial<ActionDef>, options = {}) =>
  validateActionDefinition({ ...valid, ...changes }, options).map((message) => message.replace('probe: ', ''))

it('names everything that is wrong, in order', () => {
  const action = {
    id: '',
    title: 'x'.repeat(71),
    description: ' ',
    icon: 'Stern',
    category: 'fremd',
    branches: ['kfz'],
    roles: ['koch'],
    jobs: ['kochen'],
    produces: ['karte' as never],
    inputs: [
      makeInput.select('A', ' ', ['eins']),
      makeInput.period('z', 'Wann?', { default: '2026-13' }),
      makeInput.text('z', 'Noch einmal'),
    ],
    prompt: '{z} {fremd}',
  } satisfies Partial<ActionDef>
  // An empty list allows no value, so kfz, koch and kochen are reported here; leaving the list out
  // would let them pass.
  expect(problemsOf(action, { branches: ['bau'], roles: [], jobs: [] })).toEqual(
    [
      'ID ungültig (Kleinbuchstaben, Ziffern, Bindestrich)',
      'Titel fehlt oder ist länger als 70 Zeichen',
      'Beschreibung fehlt oder ist länger als 220 Zeichen',
      'Symbol „Stern“ ist kein Font-Awesome-Name',
      'Kategorie „fremd“ unbekannt',
      'Branche „kfz“ unbekannt',
      'Rolle „koch“ unbekannt',
      'Tätigkeit „kochen“ unbekannt',
      'Kartenart „karte“ unbekannt',
      'Eingabe-Schlüssel „A“ ungültig',
      'Eingabe „A“ ohne Beschriftung',
      'Auswahl „A“ braucht mindestens zwei Optionen',
      'Zeitraum-Vorgabe „2026-13“ unbekannt',
      'Eingabe „z“ doppelt',
      'Platzhalter {fremd} ohne Eingabe',
      'Eingabe „A“ kommt in der Vorlage nicht vor',
    ].map((problem) => `(ohne ID): ${problem}`),
  )
})

it('tests only the lists it is given, but always wants a trade', () => {
  // No list of roles is given, so koch passes, and 'all' passes even where the list of allowed
  // trades is empty.
  expect(problemsOf({ roles: ['koch'], branches: 'all' }, { branches: [] })).toEqual([])
  expect(problemsOf({ branches: [] })).toEqual(['keine Branche'])
})

// One message covers the faults in a prompt's sections together, so the count is 0 or 1. Single
// brackets as in [Preis] are plain text.
it.each([
  ['[[a]] [[b]] [Preis]', 0],
  ['[[ a [[ b ]] ]]', 1],
  ['[[ a ] [[ b ]]', 1],
  ['[[ a', 1],
  [']] a [[', 1],
])('finds in the sections of "%s" %i faults', (prompt, faults) => {
  expect(problemsOf({ prompt }).filter((problem) => problem.startsWith('optionale Abschnitte'))).toHaveLength(
    faults,
  )
})

const text = makeInput.text('a', 'Text')

it.each([
  [text, '{a}[[ {a}]]', undefined, undefined],
  [text, '[[{a}]]', 'Pflicht-Eingabe', 'Pflicht-Eingabe'],
  [optionalInput(text), '{a}[[ {a}]]', 'freiwillige', undefined],
  [text, 'Los', 'Eingabe', 'Eingabe'],
  [makeInput.photo('a', 'Foto'), 'Los', 'Eingabe', undefined],
])('judges the place of input %# strictly and leniently', (input, prompt, strict, lenient) => {
  // The first word tells the three messages about an input's place apart; undefined means that
  // there was no problem.
  const firstWord = (options: object) => problemsOf({ inputs: [input], prompt }, options)[0]?.split(' ')[0]
  expect([firstWord({}), firstWord({ lenient: true })]).toEqual([strict, lenient])
})
