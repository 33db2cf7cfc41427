import { expect, it } from 'vitest'
import { dateLetterAnew } from './letterDay'

it.each([
  ['the usual term', '2026-12-29', '2027-01-29'],
  ['a chosen day that is over', '2026-12-20', '2027-01-20'],
  ['a chosen day that is still to come', '2027-01-31', '2027-01-31'],
  ['what is no day', '10 Tage', '10 Tage'],
])('moves %s with a letter that goes out later', (_, dueDate, moved) => {
  const meta = { date: '2026-12-15', dueDate, paymentDays: 14 }
  dateLetterAnew(meta, '2027-01-15')
  expect(meta).toMatchObject({ date: '2027-01-15', dueDate: moved })
})
