/*
 * Pins how written amounts become numbers, through three readers that share their reading of a
 * text but differ in rounding and in how they report failure. A text with two figures or an
 * unclear grouping is refused rather than guessed at.
 */
import { expect, it } from 'vitest'
import { parseAmount, parseLooseAmount, readEuros } from './parseAmount'

// Each text is read alike wherever it stands: in a draft unrounded, to the cent in a column, and in a euro field.
it.each([
  ['1.250,50 €', 1250.5],
  ['1.250', 1250],
  ['12.5', 12.5],
  ['1,250', 1.25],
  ['62,-', 62],
  ['1.250,- €', 1250],
  ['\u221250', -50],
  ['1 250,50 €', 1250.5],
  ['800 €', 800],
  ['800,-', 800],
  ['1,5', 1.5],
  ['EUR 0,99', 0.99],
  ['-1.234', -1234],
  ['-0.500', -0.5],
  ['\u221212,50 €', -12.5],
  ['Euro 12,50', 12.5],
  ['1,234.56', 1234.56],
  ['1.234.567,8', 1_234_567.8],
  ['1,234,567', 1_234_567],
  ['250.00', 250],
  ['1250.000', 1250],
  ['0.500', 0.5],
  [',5', 0.5],
  ['-12,30', -12.3],
  ['-EUR 50', -50],
  ['–1,5', -1.5],
  ['€ – 12,50', -12.5],
  ['./. 500', -500],
  ['./. 1.250,50 €', -1250.5],
  ['. / . 500', -500],
  ['/. 500', null],
  ['-0,00', 0],
  ['€ 12,50', 12.5],
  ['12,50EUR', 12.5],
  ['1.200,- Euro', 1200],
  ['500,– €', 500],
  ['50€ 20', null],
  ['50 20', null],
  ['12 345 678,90', 12_345_678.9],
  ["1'250.50", 1250.5],
  ['1,5 Mio. €', null],
  ['20 Tsd.', null],
  ['1.25,50', null],
  ['1.250.00', null],
  ['1,2,3', null],
  ['12-15', null],
  ['800 ./. 50', null],
  ['10–20', null],
  ['1/2', null],
  ['7½', null],
  ['12.03.', null],
  ['1e5', null],
  ['zwölf', null],
  ['-', null],
  ['.,', null],
])('reads "%s" as %s', (text, amount) => {
  // toBe tells 0 from -0, so '-0,00' has to come out as a plain zero.
  expect(parseLooseAmount(text)).toBe(amount)
  expect(parseAmount(text)).toBe(amount)
  // This reader answers NaN where the others answer null; ?? leaves an amount of 0 untouched.
  expect(readEuros(text)).toBe(amount ?? NaN)
})

// Here words may surround the figure. A dash directly before the amount or its currency makes it
// negative, as in 'Vorschuss – 500', but one before a word does not. The 2 of 'm2' is no second
// figure, while '2 x 5 m' has two and gives null. A dot after four digits or a lone zero is a
// decimal point, unlike in '1.250'.
it.each([
  ['12,5 %', 12.5],
  ['1234.567', 1234.567],
  ['0.125', 0.125],
  ['1,005', 1.005],
  ['$ 1,234,567.8', 1234567.8],
  ['Netto-Preis 50', 50],
  ['Vorschuss ./. 500', -500],
  ['abzgl. Vorschuss ./. 1.250,50 €', -1250.5],
  ['Vorschuss – 500', -500],
  ['Vorschuss – EUR 500', -500],
  ['Netto – Preis 50', 50],
  ['nach Aufwand', null],
  ['EUR', null],
  ['', null],
  ['ca. 12 m²', 12],
  ['ca. 12 m2', 12],
  ['12,50 €/Std.', 12.5],
  ['zusammen 1.234,56 EUR.', 1234.56],
  ['Einh.-Preis 50', 50],
  ['1,234.567 t', 1234.567],
  ['0,333', 0.333],
  ['2 x 5 m', null],
  ['10 Stück à 5', null],
  [19.999, 19.999],
  [Infinity, null],
  [['5'], null],
  [null, null],
])('finds in %j the figure %s', (value, figure) => {
  expect(parseLooseAmount(value)).toBe(figure)
})

it('rounds an amount to the cent, and knows an empty field from a wrong one', () => {
  // 0,125 lies on half a cent and goes up to 0.13.
  expect([parseAmount('12.345,678'), parseAmount('0,125'), parseAmount('')]).toEqual([12345.68, 0.13, null])
  // A lone euro sign counts as empty and gives null; other currencies and percent signs give NaN,
  // though the loose reader accepts '12,5 %'.
  expect(['', ' € ', '700 USD', '$ 5', '5 %'].map(readEuros)).toEqual([null, null, NaN, NaN, NaN])
})
