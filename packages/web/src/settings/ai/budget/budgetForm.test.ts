/*
 * Pins how typed amounts and request counts become numbers, and which budget rules a save sends.
 * The patch tests build a form from a policy, change single fields and compare the result with
 * that same policy.
 */
import type { AiBudgetPolicy } from '@vandrel/shared/wire/aiPlan'
import { expect, it } from 'vitest'
import { budgetForm, budgetFormError, budgetPatch, parseEuroField, parseRequestCount } from './budgetForm'

const NO_AMOUNT = 'Bitte einen Betrag in Euro eintragen, z. B. 5.'

// A point before three digits groups thousands, so 1.500 is 1500, yet 0.500 stays half a euro. -1
// parses as a number and is turned down only by the form check.
it.each([
  ['12,5', 12.5, null],
  ['12.5', 12.5, null],
  ['1.500', 1500, null],
  ['1.500,50', 1500.5, null],
  ['0.500', 0.5, null],
  ['0', 0, null],
  ['  ', null, null],
  ['10000,01', 10000.01, 'Höchstens 10.000 € je Person.'],
  ['-1', -1, NO_AMOUNT],
  ['abc', NaN, NO_AMOUNT],
])('reads %j as euros', (personEur, amount, error) => {
  expect(parseEuroField(personEur)).toBe(amount)
  expect(budgetFormError({ personEur })).toBe(error)
})

it.each([
  ['1.500', 1500],
  ['0', 0],
  [' ', null],
  ['1,5', NaN],
  ['-3', NaN],
  ['abc', NaN],
])('reads %j as requests', (text, count) => expect(parseRequestCount(text)).toBe(count))

it('sends only changed rules, and tells an emptied amount from one that never was', () => {
  const policy = { defaultPersonEur: 2.5, limitMode: 'soft', warnPercent: 80 } as AiBudgetPolicy
  const form = budgetForm(policy)
  expect(form.personEur).toBe('2,5')
  expect(budgetPatch(policy, form)).toEqual({})
  expect(budgetPatch(policy, { ...form, personEur: '', limitMode: 'hard' })).toEqual({
    defaultPersonEur: null,
    limitMode: 'hard',
  })
  // An empty field over a policy without an amount is no change; above, the same empty field
  // cleared 2.5 and sent null.
  expect(budgetPatch({ ...policy, defaultPersonEur: null }, { ...form, personEur: '' })).toEqual({})
})

it('leaves an untouched amount alone that has parts of a cent', () => {
  const policy = { defaultPersonEur: 0.004, limitMode: 'soft' } as AiBudgetPolicy
  const form = budgetForm(policy)
  expect(budgetPatch(policy, { ...form, limitMode: 'hard' })).toEqual({ limitMode: 'hard' })
  // Both amounts round to 0 cents, but the texts `0` and `0,004` differ, so this counts as typed
  // and is sent.
  expect(budgetPatch(policy, { ...form, personEur: '0' })).toEqual({ defaultPersonEur: 0 })
})
