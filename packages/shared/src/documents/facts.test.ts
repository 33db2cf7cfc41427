/*
 * Pins down how the facts read from a document are labelled, formatted, compared, ranked and
 * summed up for German readers. Where a case needs a whole fact, it overrides a few fields of one
 * shared default and compares the exact result. The expected texts use German notation, such as
 * 1.250,00 or 10.03.2026, so a change in the shared formatters shows up here too.
 */
import { expect, it } from 'vitest'
import type { DocumentStatus, Fact, HistoryEntry } from '../wire/documents'
import {
  confidencePercent,
  confidenceTone,
  factInputText,
  factLabel,
  factNeedsCheck,
  factSourceInfo,
  factsStatusLine,
  formatFactValue,
  isSameFactValue,
  isTotalAmountFact,
  topFacts,
} from './facts'

/**
 * Starts from an unconfirmed AI finding, so a case only names what it changes. Number and date
 * stay null, which makes the formatter fall back to the text unless a case sets them.
 */
const fact = (given: Partial<Fact>): Fact => ({
  id: 'f1',
  key: 'note',
  label: '',
  valueType: 'text',
  valueText: '',
  valueNum: null,
  valueDate: null,
  status: 'proposed',
  source: 'ai',
  confidence: 1,
  page: null,
  bbox: null,
  quote: null,
  ...given,
})

// Percent is rounded but the tone compares the raw number: 0.6999 reads 70 % and is still rose,
// 0.875 reads 88 % and stays yellow. NaN fails both comparisons and counts as 0.
it.each([
  [1.2, '100 %', 'teal'],
  [0.9, '90 %', 'teal'],
  [0.875, '88 %', 'yellow'],
  [0.7, '70 %', 'yellow'],
  [0.6999, '70 %', 'rose'],
  [-0.1, '0 %', 'rose'],
  [NaN, '0 %', 'rose'],
])('shows the confidence %d as %s in %s', (confidence, percent, tone) => {
  expect([confidencePercent(confidence), confidenceTone(confidence)]).toEqual([percent, tone])
})

// The limit itself passes, so 0.85 needs no check. The last two rows show that an e-invoice or a
// confirmation outweighs even a confidence of 0.1.
it.each<[Partial<Fact>, boolean]>([
  [{ confidence: 0.85 }, false],
  [{ confidence: 0.849 }, true],
  [{ confidence: 0.1, source: 'einvoice' }, false],
  [{ confidence: 0.1, status: 'confirmed' }, false],
])('asks for a check of %o: %s', (given, needsCheck) => {
  expect(factNeedsCheck(fact(given))).toBe(needsCheck)
})

// A stored number wins over the text even when it is 0, hence "frei" becomes 0,00 €. Text is only
// parsed as money if nothing but a euro sign or word follows the digits. "de12 345" has too few
// characters for an IBAN and stays untouched.
it.each<[Partial<Fact>, string]>([
  [{ valueType: 'money', valueNum: 0, valueText: 'frei' }, '0,00 €'],
  [{ valueType: 'money', valueText: '1.250,00 €' }, '1.250,00 €'],
  [{ valueType: 'money', valueText: ' -12,5 Euro' }, '-12,50 €'],
  [{ valueType: 'money', valueText: 'ca. 500' }, 'ca. 500'],
  [{ valueType: 'money', valueText: '500 USD' }, '500 USD'],
  [{ valueType: 'percent', valueNum: 2.5 }, '2,5 %'],
  [{ valueType: 'number', valueText: 'drei' }, 'drei'],
  [{ valueType: 'date', valueDate: '2026-03-10', valueText: '10. März' }, '10.03.2026'],
  [{ valueType: 'iban', valueText: 'de02 12030000 00 00202051' }, 'DE02 1203 0000 0000 2020 51'],
  [{ valueType: 'iban', valueText: 'AT611904300234573201' }, 'AT61 1904 3002 3457 3201'],
  [{ valueType: 'iban', valueText: 'de12 345' }, 'de12 345'],
  [{ valueType: 'boolean', valueText: ' Ja ' }, 'Ja'],
  [{ valueType: 'boolean', valueText: '' }, 'Nein'],
])('shows %o as %s', (given, text) => {
  // Amounts carry a no-break space before the currency; it is swapped here so the table can use
  // plain blanks.
  expect(formatFactValue(fact(given)).replace('\u00a0', ' ')).toBe(text)
})

it('never shows a foreign amount as euros', () => {
  expect(formatFactValue(fact({ valueType: 'money', valueNum: 90 }), 'CHF')).toBe('90,00\u00a0CHF')
})

it('starts a correction from the value as a German would type it', () => {
  expect(factInputText(fact({ valueType: 'money', valueNum: 1250 }))).toBe('1.250,00')
  expect(factInputText(fact({ valueType: 'date', valueDate: '2026-03-10' }))).toBe('10.03.2026')
})

// Both sides are formatted before they are compared: "5.2.2027" is parsed to 2027-02-05 and shown
// as 05.02.2027, just like the stored date.
it.each<[Partial<Fact>, string, string]>([
  [{ valueType: 'money', valueText: '1300', valueNum: 1300 }, '1.300,00 €', '1.301'],
  [{ valueType: 'date', valueText: '05.02.2027', valueDate: '2027-02-05' }, '5.2.2027', '6.2.2027'],
  [{ valueText: 'ST-1' }, 'ST-1', 'ST-2'],
])('knows the value of %j in another spelling', (given, same, other) => {
  expect([same, other].map((typed) => isSameFactValue(fact(given), typed))).toEqual([true, false])
})

it('labels a fact by itself, else by the types, else by its key', () => {
  expect(factLabel({ key: 'invoice_number', label: ' Nr. ' })).toBe('Nr.')
  // A label that merely repeats the key counts as missing.
  expect(factLabel({ key: 'invoice_number', label: 'invoice_number' }, 'vertrag')).toBe('Rechnungsnummer')
  expect(factLabel({ key: 'shoe_size', label: '' })).toBe('shoe_size')
})

it('takes an unknown source for a rule', () => {
  // Every plain object inherits this name, so a lookup in an object literal would find something;
  // the Map doesn't.
  expect(factSourceInfo('constructor').label).toBe('Regel')
})

// Under review only proposals count, once filed all active facts do. Without a history entry by a
// user, filing counts as automatic.
it.each<[DocumentStatus, Fact['status'][], string | null, string | null]>([
  ['needs_review', ['proposed', 'confirmed', 'proposed'], null, '2 zum Prüfen'],
  ['needs_review', ['confirmed'], null, null],
  ['filed', ['confirmed', 'superseded'], null, '1 erkannt · automatisch abgelegt'],
  ['filed', ['confirmed'], 'user', '1 erkannt · abgelegt'],
  ['filed', ['rejected'], 'user', null],
  ['processing', ['proposed'], null, null],
])('sums up a document that is %s with facts %j, filed by %s', (status, states, actorKind, line) => {
  const history = (actorKind ? [{ action: 'document.filed', actorKind }] : []) as HistoryEntry[]
  expect(
    factsStatusLine(
      { status, history },
      states.map((state) => fact({ status: state })),
    ),
  ).toBe(line)
})

it('puts required facts first, then what is left to pay, then the rest', () => {
  // Seven facts meet the default limit of six. "zz" and "aa" tie, the stable sort keeps their
  // given order, and "aa" drops out.
  const facts = ['zz', 'aa', 'iban', 'prepaid', 'amount_due', 'total_gross', 'invoice_number'].map((key) =>
    fact({ key }),
  )
  expect(topFacts('rechnung', facts).map(({ key }) => key)).toEqual([
    'invoice_number',
    'total_gross',
    'amount_due',
    'prepaid',
    'iban',
    'zz',
  ])
})

// Only "amount" must match the whole key, which is why "amount_net" fails while
// "closing_balance_eur" passes by containing "balance".
it.each([
  ['money', 'amount', true],
  ['money', 'closing_balance_eur', true],
  ['money', 'amount_net', false],
  ['number', 'total_gross', false],
] as const)('takes the %s fact %s for a total: %s', (valueType, key, isTotal) => {
  expect(isTotalAmountFact({ valueType, key })).toBe(isTotal)
})
