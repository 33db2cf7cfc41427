/*
 * Checks when a conflict check lets a case file be made, and what is then sent. The cases vary
 * `CLEARED`, a usable check with a client and an opponent, so a reason can come only from the
 * fields they change.
 */
import type { ConflictCheck } from '@vandrel/shared/wire/law'
import { expect, it } from 'vitest'
import { blockingReason, emptyCaseForm, newCaseOf, suggestedTitle } from './newCaseFile'

const CLEARED: ConflictCheck = {
  id: 'k1',
  names: [
    { name: 'Weidner', role: 'mandant' },
    { name: 'Autohaus Remstal', role: 'gegner' },
  ],
  verdict: 'clear',
  decision: 'open',
  decidedBy: null,
  reason: null,
  canDecide: false,
  usable: true,
  hits: [],
  createdAt: '2026-03-12T09:00:00',
}

it.each<[string, Partial<ConflictCheck> | null, RegExp]>([
  ['nothing was checked', null, /^Erst die Kollisionsprüfung/],
  ['the mandate was refused', { decision: 'refused', usable: false }, /^Das Mandat wurde abgelehnt/],
  ['hits wait for a lawyer', { usable: false }, /^Die Prüfung hat Treffer/],
  ['nobody is the client', { names: [{ name: 'Autohaus', role: 'gegner' }] }, /fehlt der Mandant/],
  ['the check is clear', {}, /^$/],
])('says whether a case file may be made when %s', (_case, changes, reason) => {
  // null has to be passed on as it is: spread into `CLEARED`, it would change nothing and look
  // like a clear check.
  expect(blockingReason(changes && { ...CLEARED, ...changes })).toMatch(reason)
})

it('names a file after its parties and sends only what was filled in', () => {
  const form = { ...emptyCaseForm(), aktenzeichen_intern: ' 031/26 ', gericht: '  ' }
  // The padded number is trimmed, the blank `gericht` is left out, and `gegner` is the opponent
  // among the checked names.
  expect(newCaseOf(form, CLEARED)).toEqual({
    name: 'Weidner ./. Autohaus Remstal',
    details: { aktenzeichen_intern: '031/26', gegner: 'Autohaus Remstal' },
    parties: CLEARED.names,
    conflictCheckId: 'k1',
  })
  // A typed name wins over the suggested one. Without an opponent the suggestion is the client
  // alone, with no './.'.
  expect(newCaseOf({ ...form, name: ' Erbsache ' }, CLEARED).name).toBe('Erbsache')
  expect(suggestedTitle({ ...CLEARED, names: [{ name: 'Weidner', role: 'mandant' }] })).toBe('Weidner')
})
