/*
 * Pins down how one amount is read from a draft value, from German and English spellings to
 * numbers passed through unrounded and values that give null.
 */
import { expect, it } from 'vitest'
import { parseLooseAmount } from './parseLooseAmount'

// The last separator decides: "1,234.56" is English, but a lone comma marks decimals, so "1,234"
// is 1.234. "1234.567" keeps its point because four digits can't open a group of thousands.
// "1,2,3" and "10-20" survive as text but are no number, hence null.
it.each([
  ['1.234,56 €', 1234.56],
  ['EUR 99', 99],
  ['1.234', 1234],
  ['1.234.567', 1234567],
  ['-1.234', -1234],
  ['1.5', 1.5],
  ['1234.567', 1234.567],
  ['12,5 %', 12.5],
  ['0,333', 0.333],
  ['0.125', 0.125],
  ['-12,30', -12.3],
  ['\u221212,30', -12.3],
  ['1,234.56', 1234.56],
  ['$ 1,234,567.8', 1234567.8],
  ['1,234.567 t', 1234.567],
  ['ca. 12 m²', 12],
  ['12,50 €/Std.', 12.5],
  ['1.250,- €', 1250],
  ['10 Stück à 5', null],
  ['1,234', 1.234],
  [19.999, 19.999],
  ['nach Aufwand', null],
  ['1,2,3', null],
  ['10-20', null],
  ['', null],
  [Infinity, null],
  [NaN, null],
  [null, null],
  [['5'], null],
])('reads %j as %s', (value, amount) => {
  expect(parseLooseAmount(value)).toBe(amount)
})
