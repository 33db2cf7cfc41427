/*
 * Checks that pasted recipients are cut down to their bare addresses, with the separators between
 * them kept.
 */
import { expect, it } from 'vitest'
import { withoutNames } from './mailAddresses'

// Commas inside a name, quoted or not, separate nothing. Text without a name in front of an
// address stays as it is, spaces included, but invisible direction marks go.
it.each([
  ['Jörg Huber <joerg@huber.example>', 'joerg@huber.example'],
  ['Jörg Huber ‹joerg@huber.example›', 'joerg@huber.example'],
  [
    '"Huber, J. (Bau)" <j@huber.example>; Dr. Roth, Anna <anna@roth.example>',
    'j@huber.example; anna@roth.example',
  ],
  [
    'a@nord.example, Jörg <j@huber.example>, b@nord.example',
    'a@nord.example, j@huber.example, b@nord.example',
  ],
  ['anna.roth.example, Jörg <j@huber.example>', 'anna.roth.example, j@huber.example'], // to be refused, not dropped
  [' a@nord.example b', ' a@nord.example b'],
  ['\u202aa@nord.example\u202c', 'a@nord.example'],
])('reads %s', (pasted, addresses) => expect(withoutNames(pasted)).toBe(addresses))
