/*
 * Checks tone and text of `purgeOutcome` for pairs of decision and answer. Without an answer,
 * `delete` counts as failed but `keep` as done. Texts are matched by a part only.
 */
import { expect, it } from 'vitest'
import { purgeOutcome } from './protectionWords'

it.each([
  ['delete', undefined, 'error', 'Das ging gerade nicht.'],
  ['delete', { ok: false, message: 'Es gilt eine Sperre.' }, 'error', 'Es gilt eine Sperre.'],
  ['delete', { ok: true, result: 'purged' }, 'success', 'Endgültig gelöscht.'],
  ['delete', { ok: true, result: 'requested' }, 'success', 'Vorgemerkt'],
  ['keep', undefined, 'success', 'Behalten.'],
] as const)('tells of "%s" answered with %j', (decision, answer, tone, text) => {
  expect(purgeOutcome(decision, answer)).toEqual({ tone, text: expect.stringContaining(text) })
})
