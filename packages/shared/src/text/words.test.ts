/*
 * Checks which words count as titles: "med." has two letters before its dot, "J." only one.
 */
import { expect, it } from 'vitest'
import { firstNameOf } from './words'

it.each([
  ['Miriam Kessler', 'Miriam'],
  [' Dr. med. Anneke Öztürk-Lindström', 'Anneke'],
  ['Prof. Dr. h.c. Jan Ott', 'Jan'],
  ['J. Müller', 'J.'],
  ['Dr.', 'Dr.'],
  ['', ''],
])('calls "%s" by the name "%s"', (name, called) => expect(firstNameOf(name)).toBe(called))
