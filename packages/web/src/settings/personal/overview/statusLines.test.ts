/*
 * Pins which source decides the Microsoft line: a present account speaks for itself, and the error
 * counts only when there is none.
 */
import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import { expect, it } from 'vitest'
import { microsoftLine } from './statusLines'

const MAILBOX = { name: 'Mia', email: 'mia@example.org' }

// The cast smuggles in a status without a label, which must end in the fallback text instead of
// throwing.
it.each<[string, Partial<MicrosoftIntegration> | null, string | null]>([
  ['mia@example.org · verbunden', { status: 'connected', account: MAILBOX }, null],
  ['verbunden', { status: 'connected', account: null }, null],
  ['neu verbinden', { status: 'reauth', account: MAILBOX }, 'Keine Verbindung.'],
  ['Status unbekannt', { status: 'new' as 'error' }, null],
  ['Status unbekannt', null, 'Keine Verbindung.'],
  ['…', null, null],
])('says "%s"', (line, account, error) => {
  expect(microsoftLine(account as MicrosoftIntegration | null, error)).toBe(line)
})
