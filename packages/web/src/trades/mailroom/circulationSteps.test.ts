/*
 * Checks the words on the button that takes a circulation on, and how a line of keywords is split.
 */
import type { Circulation } from '@vandrel/shared/wire/mailroom'
import { expect, it } from 'vitest'
import { splitKeywords } from '@/api/tables/mailRoomApi'
import { moveOnText } from './circulationSteps'

it.each([
  [0, 'mitgezeichnet', 'Weiter an Kämmerei'],
  [1, 'mitgezeichnet', 'Abschließen'],
  [0, 'abgelehnt', 'Ablehnung übernehmen'],
])('at station %i, which says "%s", offers "%s"', (aktuell, status, text) => {
  // Both stations share the status. In the third row the refusal wins although Kämmerei would be
  // next.
  const stationen = ['Bauamt', 'Kämmerei'].map((name) => ({ kind: 'group' as const, id: name, name, status }))
  expect(moveOnText({ stationen, aktuell } as Circulation)).toBe(text)
})

it('splits keywords at commas and semicolons, each once', () => {
  expect(splitKeywords(' Bauantrag, Baugenehmigung ,, Bauantrag; Bordstein')).toEqual([
    'Bauantrag',
    'Baugenehmigung',
    'Bordstein',
  ])
})
