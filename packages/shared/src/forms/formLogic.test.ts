/*
 * Takes sample forms through their whole life: formulas, visibility, validation, normalising for
 * submission, prefilling, and finding and describing saved forms. Most cases share one travel
 * expense form and one set of entries, whose parts are chosen to meet many rules at once: a hidden
 * field with a value, an empty row and German number formats. Cases that need something else build
 * a small form of their own with the field helper.
 */
import { expect, it } from 'vitest'
import { formatEur } from '../money/germanFormat'
import type { FormRecord } from '../wire/forms'
import { computedDependencies, evalComputedField } from './computedFields'
import { prefillForm } from './formPrefill'
import { normalizeFormValues, serverFieldErrors, validateField, validateForm } from './formSubmission'
import type { FormField, FormFieldKind, FormTemplate } from './formTemplates'
import {
  completeDateRanges,
  emptyFormValues,
  emptyRow,
  isFieldVisible,
  prefillProjectField,
} from './formValues'
import { formFlowLine, formSummary, matchFormTemplate } from './savedForms'

/**
 * The key doubles as the label, which is why expected messages speak of "dauer".
 */
const field = (key: string, type: FormFieldKind, more: Partial<FormField> = {}): FormField => ({
  key,
  label: key,
  type,
  ...more,
})

const hours = field('stunden', 'rows', { columns: [field('was', 'text'), field('dauer', 'number')] })
/**
 * Has a required column, to show that a row left wholly empty is not asked for it.
 */
const stays = field('hotels', 'rows', {
  columns: [field('ort', 'text', { required: true }), field('zeitraum', 'daterange')],
})
/**
 * The matching and summary tests depend on this too: its document type, the labels of its flow and
 * its seven fields are all expected values below.
 */
const trip = {
  title: 'Reisekosten',
  description: '',
  submitLabel: 'Senden',
  approval: { role: 'owner', label: 'Chefin' },
  fileTo: { docType: 'sonstiges', caseName: 'Reisen' },
  fields: [
    field('Projekt', 'text'),
    field('zeitraum', 'daterange'),
    field('tage', 'number', { computed: 'workdays()' }),
    field('fahrt', 'money'),
    field('bahn', 'checkbox'),
    field('zug', 'text', { required: true, showIf: { field: 'bahn', equals: true } }),
    hours,
  ],
} satisfies FormTemplate
/**
 * The range has 12 calendar days. Without two weekends and the holidays on 25 and 26 December and
 * 1 January, 7 working days remain. The rows add up to 3.5, the empty one counting as 0.
 */
const entered = {
  zeitraum: { from: '2024-12-23', to: '2025-01-03' },
  fahrt: '1.200,50',
  zug: '40', // hidden without "bahn"
  stunden: [{ was: '', dauer: '' }, { was: ' Montage ', dauer: '2,5' }, { dauer: 1 }],
}

it.each([
  ['WORKDAYS( fahrt )', 7, '7 Arbeitstage (Feiertage geprüft)'],
  ['days(zeitraum)', 12, '12 Kalendertage'],
  ['sum(stunden.dauer)', 3.5, '3,5'],
  [' Sum (fahrt, stunden.dauer,) ', 1204, formatEur(1204)],
  ['sum(zug)', 0, '0'],
  ['weeks(zeitraum)', null, null],
  ['', null, null],
])('works out "%s"', (expression, value, text) => {
  expect(evalComputedField(expression, trip, entered)).toEqual({ value, text })
})

it('prefers the count of the server, and asks it only about ranges that are complete', () => {
  // The count of 1 differs from the local 7 and the state from the NW passed in, so the text can
  // only come from the server's entry. It also shows the singular.
  const counts = { '2024-12-23|2025-01-03': { workdays: 1, stateName: 'Bayern' } }
  expect(evalComputedField('workdays()', trip, entered, 'NW', counts).text).toBe(
    '1 Arbeitstag (Feiertage Bayern)',
  )
  expect(completeDateRanges(trip, entered)).toEqual([entered.zeitraum])
  // A range that ends before it begins doesn't count as complete.
  expect(completeDateRanges(trip, { zeitraum: { from: '2025-01-02', to: '2025-01-01' } })).toEqual([])
  // The formula "workdays()" names no range, so the first one is reported.
  expect([...computedDependencies(trip)]).toEqual(['zeitraum'])
})

// Without a value to wait for, something has to be given: the text "false" doesn't count, the
// number 0 does. Waiting for false is met by an empty value, and texts are compared without regard
// to case or outer blanks.
it.each([
  [undefined, 'false', false],
  [undefined, 0, true],
  [true, 'ja', true],
  [false, '', true],
  ['Bahn', ' bahn ', true],
  ['Bahn', undefined, false],
])('a field that waits for %s, given %s, is shown: %s', (equals, value, isShown) => {
  expect(isFieldVisible(field('b', 'text', { showIf: { field: 'a', equals } }), { a: value })).toBe(isShown)
})

// The label tells which unit is expected. A bare 0,5 is refused for minutes, as it looks like
// hours, but passes with "min" typed behind it; "l/min" is a rate and sets no such rule. Empty
// rows are left out of the numbering, so the faulty second row is called "Zeile 1". A computed
// field is never asked for, even when required.
it.each([
  [field('a', 'checkbox', { required: true }), false, 'Bitte bestätige das.'],
  [field('a', 'text', { required: true }), '  ', 'Bitte ausfüllen.'],
  [field('a', 'number'), 'viel', 'Das ist keine gültige Zahl.'],
  [field('a', 'money'), '890 DKK', 'Bitte nur den Betrag in Euro.'],
  [field('a', 'number', { label: 'Stunden' }), '45 min', 'Bitte in Stunden, z. B. 0,75 statt 45 min.'],
  [field('a', 'number', { label: 'Stunden' }), '0,75 Std.', undefined],
  [field('a', 'number', { label: 'Pause (Minuten)' }), '1h', 'Bitte in Minuten, z. B. 45 statt 0,75 Std.'],
  [field('a', 'number', { label: 'Pause (Minuten)' }), '0,5', 'Bitte in Minuten, z. B. 45 statt 0,75 Std.'],
  [field('a', 'number', { label: 'Haltezeit (min)' }), '0,5 min', undefined],
  [field('a', 'number', { label: 'Durchfluss (l/min)' }), '0,8', undefined],
  [field('a', 'date'), '2023-02-30', 'Das Datum ist nicht gültig.'],
  [field('a', 'daterange'), { from: '2025-01-02', to: '2025-01-01' }, 'Das Ende liegt vor dem Beginn.'],
  [field('a', 'daterange'), { from: '2025-01-02', to: '' }, 'Bitte gib Beginn und Ende an.'],
  [field('a', 'daterange'), { from: '', to: '' }, undefined],
  [field('a', 'select', { options: ['x'] }), 'y', 'Bitte wähle eine der Möglichkeiten.'],
  [{ ...hours, required: true }, [{ was: '' }], 'Bitte mindestens eine Zeile ausfüllen.'],
  [hours, [{}, { dauer: 'lang' }], 'Zeile 1, dauer: Das ist keine gültige Zahl.'],
  [field('a', 'number', { required: true, computed: 'days()' }), '', undefined],
  [stays, [emptyRow(stays)], undefined],
])('says what is wrong with a field (%#)', (one, value, message) =>
  expect(validateField(one, value)).toBe(message),
)

it('checks and submits only what is visible, each value in its own type', () => {
  // "zug" is required but stays hidden until "bahn" is ticked, so the empty form has no errors.
  expect(validateForm(trip, emptyFormValues(trip))).toEqual({})
  expect(validateForm(trip, { bahn: true })).toEqual({ zug: 'Bitte ausfüllen.' })
  // A half-filled range is dropped, and with it the computed days. An unticked checkbox is still
  // submitted as false.
  expect(
    normalizeFormValues(trip, { ...emptyFormValues(trip), zeitraum: { from: '2025-01-02', to: '' } }),
  ).toEqual({ bahn: false })
  // The 40 typed for the hidden "zug" is gone, "tage" is worked out afresh, and the empty first
  // row has disappeared.
  expect(normalizeFormValues(trip, entered)).toEqual({
    zeitraum: entered.zeitraum,
    tage: 7,
    fahrt: 1200.5,
    bahn: false,
    stunden: [{ was: 'Montage', dauer: 2.5 }, { dauer: 1 }],
  })
  // Only texts for keys of the form survive: the message for "fahrt" is a number and "fremd" is no
  // field.
  expect(serverFieldErrors(trip, { fields: { zug: 'Fällt aus.', fahrt: 1, fremd: 'x' } })).toEqual({
    zug: 'Fällt aus.',
  })
})

it('reads a decimal comma alike in numbers and in money, and rounds money alone', () => {
  // The sum over the plain number is rounded as well, since every sum has two decimals; the number
  // itself keeps its three.
  const fields = [
    field('laenge', 'number'),
    field('preis', 'money'),
    field('summe', 'number', { computed: 'sum(laenge)' }),
  ]
  expect(normalizeFormValues({ fields }, { laenge: '3,125', preis: '3,125' })).toEqual({
    laenge: 3.125,
    preis: 3.13,
    summe: 3.13,
  })
  expect(normalizeFormValues({ fields }, { laenge: '1.234,5' })).toMatchObject({ laenge: 1234.5 })
  // What isn't a number is kept as trimmed text instead of being lost.
  expect(normalizeFormValues({ fields }, { laenge: ' >500' })).toMatchObject({ laenge: '>500' })
})

it.each([
  [
    { menge: '1,5 m ', einheit: '' },
    { menge: 1.5, einheit: 'm' },
  ],
  [{ menge: '3 qm' }, { menge: 3, einheit: 'm²' }],
  [{ menge: '4 Stück' }, { menge: 4, einheit: 'Stk' }],
  [
    { menge: '10 m', einheit: 'Stk' },
    { menge: 10, einheit: 'Stk' },
  ],
  [{ menge: '2' }, { menge: 2 }],
])('chooses the unit typed with a quantity where none is chosen: %o', (entered, submitted) => {
  // Spellings are mapped to the options, "qm" to "m²" and "Stück" to "Stk". A unit already chosen
  // wins over the typed one, and without any unit the key is left out.
  const fields = [field('menge', 'number'), field('einheit', 'select', { options: ['Stk', 'm', 'm²'] })]
  expect(normalizeFormValues({ fields }, entered)).toEqual(submitted)
})

it('writes the unit typed with a quantity into an empty field for it', () => {
  // A text field has no options to match, so the unit goes in as typed.
  const fields = [field('menge', 'number'), field('einheit', 'text')]
  expect(normalizeFormValues({ fields }, { menge: '2 Rollen' })).toEqual({ menge: 2, einheit: 'Rollen' })
})

it('asks for no column that its rule hides', () => {
  // The rule of a column looks at its neighbour in the same row, not at a field of the form.
  const rows = field('kosten', 'rows', {
    columns: [
      field('art', 'text'),
      field('beleg', 'text', { required: true, showIf: { field: 'art', equals: 'Hotel' } }),
    ],
  })
  expect(validateField(rows, [{ art: 'Fahrt', beleg: '' }])).toBeUndefined()
  expect(validateField(rows, [{ art: 'Hotel', beleg: '' }])).toBe('Zeile 1, beleg: Bitte ausfüllen.')
})

it('submits the working days that the server has counted', () => {
  // Of 15 weekdays, 25 December and 1 January drop out, which leaves 13. Bavaria also keeps 6
  // January, hence the server's 12.
  const leave = { zeitraum: { from: '2026-12-21', to: '2027-01-08' } }
  const counts = { '2026-12-21|2027-01-08': { workdays: 12, stateName: 'Bayern' } }
  expect(normalizeFormValues(trip, leave).tage).toBe(13)
  expect(normalizeFormValues(trip, leave, 'NW', counts).tage).toBe(12)
})

it('fills in the project only where none stands', () => {
  // The form's key is "Projekt" with a capital, and the value goes in under that spelling.
  expect(prefillProjectField(trip, {}, 'Hofer')).toEqual({ Projekt: 'Hofer' })
  expect(prefillProjectField(trip, { Projekt: 'Lang' }, 'Hofer')).toEqual({ Projekt: 'Lang' })
})

it.each<[label: string, type: FormFieldKind, key: string, isKnown: boolean]>([
  ['Mitarbeiter/in', 'person', 'mitarbeiter', true],
  ['Geprüft von', 'person', 'pruefer', true],
  ['Betroffene Person', 'person', 'verletzte_person', false],
  ['Vertretung', 'person', 'vertretung', false],
  ['Gemeldet am', 'date', 'reported_date', true],
  ['Seit wann?', 'date', 'reported_date', false],
])('knows only who fills in a form, and today: “%s”', (label, type, key, isKnown) => {
  // The last two cases share a key and differ only in their label, so the label has a say as well.
  const { values } = prefillForm({ fields: [field(key, type, { label })] }, { name: 'Jonas Brand' })
  expect(key in values).toBe(isKnown)
})

it('finds the newest active form for a key, by type of document before name', () => {
  // createdAt grows with the id, so a higher id means a newer form. The default document type is
  // "rechnung", which none of the keys looked up match.
  const form = (id: string, name: string, more: Partial<FormRecord> = {}): FormRecord => ({
    id,
    name,
    description: '',
    schema: { ...trip, fileTo: { docType: 'rechnung' } },
    status: 'active',
    submissions: 0,
    createdAt: `202${id}`,
    ...more,
  })
  const forms = [
    form('1', 'Übergabe', { schema: trip }),
    form('2', 'ÜBERGABE neu'),
    form('3', 'Übergabe', { status: 'draft' }),
    form('4', 'Sonstiges'),
  ]
  // Form 2 is found by its name, umlauts and case aside, and is newer than form 1; form 3 is a
  // draft. For "sonstiges", form 1 wins by its document type over the newer form 4, which matches
  // by name only.
  expect(['uebergabe', 'sonstiges', '–'].map((key) => matchFormTemplate(forms, key)?.id)).toEqual([
    '2',
    '1',
    undefined,
  ])
})

it('describes a saved form', () => {
  expect(formFlowLine(trip)).toBe('Ablauf: Chefin → Akte „Reisen“ · revisionssicher')
  // A table of rows counts as one field, and conditional fields count too.
  expect(formSummary(trip, 1)).toBe('7 Felder · mit Freigabe · 1× eingereicht')
})
