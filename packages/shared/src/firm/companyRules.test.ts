/*
 * Pins the rules for a firm's master data with tables of typed input and expected verdicts. One
 * stored record and the form made from it are the shared base; cases spread their own values over
 * that form and leave both unchanged. Single values are judged first, then whole forms, patches
 * and the letterhead.
 */
import { expect, it } from 'vitest'
import type { CompanyRecord } from '../wire/company'
import { isValidIban } from './bankAccount'
import {
  companyErrorField,
  companyPatch,
  companyToForm,
  isValidPhone,
  isValidTaxNumber,
  letterheadLines,
  validateCompany,
} from './companyRules'
import { compactVatId, isValidVatId } from './vatId'

/**
 * Has to stay valid in every field, since the error cases expect messages only for what they
 * override.
 */
const record: CompanyRecord = {
  name: 'Tischlerei Kessler',
  street: 'Gerbergasse 7',
  zip: '74348',
  city: 'Lauffen am Neckar',
  phone: null,
  managingDirector: 'Miriam Kessler',
  vatId: 'DE123456788',
  taxNumber: '21/815/08150',
  iban: 'DE89370400440532013000',
  state: 'BW',
  smallBusiness: false,
}
const form = companyToForm(record)

// XY1234567 has seven characters after the country, one fewer than the general pattern takes.
it.each([
  ['de 12 3456.788', true],
  ['DE123456789', false], // the check digit
  ['ATU12345678', true],
  ['AT12345678', false],
  ['XY12345678', true], // a country without a rule of its own
  ['XY1234567', false],
  ['CHE-123.456.789 MWST', true],
  ['IE1+23456A', false],
  ['GBGD123', true],
  ['123456788', false],
])('judges the VAT id %s', (text, isValid) => expect(isValidVatId(text)).toBe(isValid))

// The number that is one digit short still fits the general shape; the German length of 22 rejects
// it.
it.each([
  ['DE89 3704 0044 0532 0130 00', true],
  ['de89370400440532013000', true],
  ['DE89 3704 0044 0532 0130 01', false],
  ['DE8937040044053201300', false], // one digit short
  ['NO93 8601 1117 947', true],
  ['SA03 8000 0000 6080 1016 7519', true], // a country without a length of its own
])('judges the IBAN %s', (text, isValid) => expect(isValidIban(text)).toBe(isValid))

it('takes tax and phone numbers as people write them', () => {
  // Ten to thirteen digits pass, with blanks or slashes between them. The third fails by its
  // hyphens, the fourth by having nine digits.
  expect(['21/815/08150', '2181508150', '21-815-08150', '123456789'].map(isValidTaxNumber)).toEqual([
    true,
    true,
    false,
    false,
  ])
  expect(['+49 (221) 123-45/67', '1234', '0221 abc 12345'].map(isValidPhone)).toEqual([true, false, false])
})

// Ten digits are within the limit for a postcode and get the format message; with eleven, the
// length message takes precedence.
it.each([
  [{ zip: '5066' }, { zip: 'Die Postleitzahl hat fünf Ziffern, z. B. 50667.' }],
  [{ zip: '1234567890' }, { zip: 'Die Postleitzahl hat fünf Ziffern, z. B. 50667.' }],
  [{ zip: '12345678901' }, { zip: 'Höchstens 10 Zeichen.' }],
  [{ vatId: 'D-E.1 2 3-4 5 6-7 8 8 ' }, {}], // long only by its blanks
  [{ phone: '\u202a+49 7133 96840\u202c', iban: '\u200bDE89 3704 0044 0532 0130 00' }, {}], // as contacts copy them
  [{ iban: 'DE12' }, { iban: 'Diese IBAN ist nicht gültig. Bitte prüfe die Eingabe.' }],
  [{ state: 'XX' }, { state: 'Bitte wähle ein Bundesland aus der Liste.' }],
  [
    { street: ' ', zip: '', city: '', managingDirector: '', vatId: '', taxNumber: '', iban: '', state: '' },
    {},
  ],
])('finds in %j what is wrong', (typed, errors) =>
  expect(validateCompany({ ...form, ...typed })).toEqual(errors),
)

it('sends only what has changed', () => {
  // The phone is null in the record and empty in the form. Both normalise to null, so no change is
  // seen.
  expect(companyPatch(record, form)).toEqual({})
  expect(companyPatch(record, { ...form, iban: 'de89 3704 0044 0532 0130 00 ' })).toEqual({})
  expect(companyPatch(record, { ...form, street: ' ', state: '', smallBusiness: true })).toEqual({
    street: null,
    state: null,
    smallBusiness: true,
  })
})

it('finds the field that a refusal is about', () => {
  // The first message names both fields; the VAT id is looked for first and wins.
  expect(
    ['Die USt-IdNr. und die IBAN stimmen nicht.', 'IBAN ungültig', 'Zu lang'].map(companyErrorField),
  ).toEqual(['vatId', 'iban', null])
})

it('writes the letterhead from what is typed, with the tax number only in place of the VAT id', () => {
  // The phone's column stays as an empty array, so that the three columns keep their places.
  expect(letterheadLines(record.name, form)).toEqual([
    ['Tischlerei Kessler', 'Gerbergasse 7', '74348 Lauffen am Neckar', 'Geschäftsführer: Miriam Kessler'],
    [],
    ['IBAN DE89 3704 0044 0532 0130 00', 'USt-IdNr. DE123456788'],
  ])
  // A VAT id of blanks compacts to an empty string, which makes way for the tax number.
  expect(letterheadLines('', { ...form, vatId: ' ', iban: '', phone: '07133 1', zip: '' }).slice(1)).toEqual([
    ['Tel. 07133 1'],
    ['Steuer-Nr. 21/815/08150'],
  ])
  expect(compactVatId('CHE-123.456.789')).toBe('CHE123456789')
})
