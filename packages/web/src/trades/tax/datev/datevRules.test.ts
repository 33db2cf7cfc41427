/*
 * Checks the DATEV form in both directions, the months on offer and the time text, with a blank
 * form as the base for the number cases.
 */
import { expect, it } from 'vitest'
import { checkDatevForm, datevForm, datevNumbers, momentText, monthOptions } from './datevRules'

const empty = datevForm({
  advisorNumber: null,
  clientNumber: null,
  chart: 'SKR03',
  fiscalYearStart: 1,
  advisorEmail: null,
})

it.each([
  ['999', '', ['advisorNumber']],
  ['0999', '', ['advisorNumber']],
  ['01001', '10001', []],
  ['12345678', '123456', ['advisorNumber', 'clientNumber']],
  ['', '', []],
])('checks the numbers "%s" and "%s"', (advisorNumber, clientNumber, wrong) => {
  // "0999" has four digits but is worth 999, below 1001; "01001" passes as 1001. Empty fields are
  // no error.
  expect(Object.keys(checkDatevForm({ ...empty, advisorNumber, clientNumber }))).toEqual(wrong)
})

it('sends numbers as numbers, and what is empty as nothing', () => {
  expect(datevNumbers({ ...empty, advisorNumber: ' 01001 ' })).toMatchObject({
    advisorNumber: 1001,
    clientNumber: null,
    advisorEmail: null,
  })
})

it('offers the months of a year as long as its accounts may be made', () => {
  const months = monthOptions('2027-02-15')
  // 26 months, counted back from February 2027 with that month included, end in January 2025.
  expect(months.at(-1)).toEqual({ value: '2025-01', label: 'Januar 2025' })
  expect(months.slice(0, 3)).toEqual([
    { value: '2027-02', label: 'Februar 2027' },
    { value: '2027-01', label: 'Januar 2027' },
    { value: '2026-12', label: 'Dezember 2026' },
  ])
})

// The offset plays no part: date and time are cut from the text, so the result is the same in
// whatever zone the test runs.
it('shows times as they were written', () =>
  expect(momentText('2026-11-03T14:05:00+01:00')).toBe('03.11.2026, 14:05 Uhr'))
