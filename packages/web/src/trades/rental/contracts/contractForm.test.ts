/*
 * Checks that an IBAN typed with spaces and small letters comes out compact, in a form whose
 * required fields are filled.
 */
import { expect, it } from 'vitest'
import { contractOfForm, formOfContract } from './contractForm'

it('writes an IBAN as the bank does, whose payments are found by it', () => {
  const typed = { objekt: 'Gartenweg 8', einheit: 'Haus', mieter: 'Clara Wolf', beginn: '2026-07-01' }
  const form = { ...formOfContract(), ...typed, kaltmiete: '840', mieterIban: ' de11 5001 0517 0000 0000 01' }
  expect(contractOfForm(form)?.mieterIban).toBe('DE11500105170000000001')
})
