/*
 * Checks the German texts about the offline queue: sizes, what is waiting, and the outcome of an
 * attempt to send.
 */
import { expect, it } from 'vitest'
import { captureSizeText, offlineQueueSummary, queueStateText } from './offlineQueue'

// 200 bytes would round to 0 KB and are lifted to 1. One byte below a megabyte still reads as 1024
// KB, as the unit is chosen before rounding.
it.each([
  [200, '1 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1 MB'],
  [1_572_864, '1,5 MB'],
])('writes %i bytes as %s', (bytes, text) => {
  expect(captureSizeText(bytes)).toBe(text)
})

it('counts what waits and what failed', () => {
  expect(queueStateText(1, 2)).toBe('1 Erfassung wartet auf Netz · 2 sind fehlgeschlagen')
  expect(queueStateText(0, 0, ['1 Formular'])).toBe('Noch nicht übertragen: 1 Formular')
  expect(queueStateText(0, 0)).toBe('Nichts wartet – alles ist übertragen.')
})

// Three captures were asked for, as the repeated '2' counts once. With one left, two have arrived;
// with all three left, none has. The failed 'other' wasn't asked for and must not show up in any
// sum.
it.each([
  [[], { ok: true, text: 'Alles übertragen.' }],
  [['failed'], { ok: false, failed: 1, text: '2 übertragen, 1 fehlgeschlagen.' }],
  [['pending'], { ok: false, failed: 0, text: '2 übertragen, 1 wartet noch.' }],
  [['failed', 'pending', 'uploading'], { sent: 0, text: '1 fehlgeschlagen, 2 warten noch.' }],
] as const)('sums up an attempt that leaves %j', (left, summary) => {
  const captures = left.map((status, at) => ({ clientId: `${at}`, status }))
  const others = { clientId: 'other', status: 'failed' } as const
  expect(offlineQueueSummary(['0', '1', '2', '2'], [...captures, others])).toMatchObject(summary)
})
