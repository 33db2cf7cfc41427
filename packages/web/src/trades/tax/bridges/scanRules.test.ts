/*
 * Checks the two rules of a scan protocol against one complete draft, from which each case changes
 * only the fields it is about. scanDeviation is tested with page counts, isProtocolReady with a
 * deviation text handed in directly.
 */
import type { ScanProtocolDraft } from '@vandrel/shared/wire/scanProtocols'
import { expect, it } from 'vitest'
import { isProtocolReady, scanDeviation } from './scanRules'

const draft: ScanProtocolDraft = {
  name: 'Stapel',
  documentIds: ['a', 'b'],
  paperPages: 5,
  checks: { vollstaendig: true, lesbar: true, rueckseiten: true, reihenfolge: true, farbe: true },
  deviations: '',
  paperAfter: 'aufbewahren',
  destroyAfter: null,
}

it('names what differs, the number of pages first', () => {
  expect(scanDeviation(draft, 5)).toBeNull()
  expect(scanDeviation({ ...draft, paperPages: 6 }, 5)).toBe('Seitenzahl weicht ab: Papier 6, Scan 5.')
  // A check that is undefined is as open as one that is false.
  const checks = { ...draft.checks, farbe: false, lesbar: undefined }
  expect(scanDeviation({ ...draft, checks }, 5)).toBe(
    'Noch nicht abgehakt: Text und Stempel lesbar, Farbe erhalten, wo sie zählt.',
  )
  // 6 pages against 0 would differ, but without a chosen document there is nothing to compare yet.
  expect(scanDeviation({ ...draft, documentIds: [], paperPages: 6 }, 0)).toBeNull()
})

it('takes a deviation only with its reason, and never lets its paper go', () => {
  expect(isProtocolReady(draft, null)).toBe(true)
  expect(isProtocolReady(draft, 'anders')).toBe(false)
  expect(isProtocolReady({ ...draft, deviations: 'Blatt fehlt' }, 'anders')).toBe(true)
  // The reason is given here, so it is the choice to destroy the paper that blocks the protocol.
  expect(isProtocolReady({ ...draft, deviations: 'Blatt fehlt', paperAfter: 'vernichten' }, 'anders')).toBe(
    false,
  )
})
