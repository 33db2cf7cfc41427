/*
 * Covers the small text helpers around a new document: templates, the guess of a template from a
 * request, the prompt for the assistant, names of exported files and the slash menu. Most tests
 * are tables of input and expected output, so a new rule usually means a new row. Dates and names
 * are passed in, which keeps the results the same on any day.
 */
import { docPlainText } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { aiStartPrompt } from './aiActions'
import { exportFileName } from './exportFileName'
import { filterSlashItems } from './slashItems'
import { editorTemplateById, guessTemplateId, newDocFrom } from './templates'

const made = (id: string, userName = 'Miriam Kessler') =>
  newDocFrom(editorTemplateById(id), { today: '2026-03-05', userName, tenantName: '' })

it.each([
  ['offer', { meta: { number: 'A-2026-', validUntil: '2026-04-04', vatRate: 19 } }],
  ['invoice', { meta: { number: 'R-2026-', serviceDate: '2026-03-05', dueDate: '2026-03-19' } }],
  ['report', { title: 'Protokoll vom 05.03.2026' }],
  ['unknown', { kind: 'other', title: 'Neues Dokument' }],
])('makes a document from the template %s', (id, expected) => {
  // Only the named fields are compared. From 5 March the offer runs 30 days and the invoice 14,
  // and the number begins with the year of that day.
  expect(made(id)).toMatchObject(expected)
})

it('signs a letter one blank line below the greeting, and leaves room when the name is unknown', () => {
  expect(docPlainText(made('letter').content)).toMatch(/Mit freundlichen Grüßen\n\nMiriam Kessler$/)
  const closing = made('letter', '').content.content?.at(-1)
  // Without a name both breaks stay, but no empty text follows them.
  expect(closing?.content?.map(({ type }) => type)).toEqual(['text', 'hardBreak', 'hardBreak'])
})

it.each([
  ['Angebot für eine Rechnung', 'offer'],
  ['Mahnung zur Rechnung', 'invoice'],
  ['Notiz zur Besprechung', 'report'],
  ['Schreiben an die Hausverwaltung', 'letter'],
  ['Einkaufsliste', 'blank'],
])('takes "%s" for %s', (text, id) => {
  // A text may name two kinds: "Angebot für eine Rechnung" is an offer.
  expect(guessTemplateId(text)).toBe(id)
})

it('forbids invented prices only where there are positions, and cuts a long request', () => {
  expect(aiStartPrompt('offer', 'Dach')).toMatch(/dieses Angebots.*keine Preise.* Auftrag: Dach$/)
  expect(aiStartPrompt('letter', 'Dach')).not.toContain('Preise')
  // Exactly 1500 letters have to follow, so the blank in front is trimmed before the cut. Cutting
  // first would leave 1499.
  expect(aiStartPrompt('note', ` ${'x'.repeat(2000)}`)).toMatch(/Keine Titelzeile.*Auftrag: x{1500}$/)
})

it.each([
  ['Angebot Dach & Fassade!', 'pdf', 'Angebot_Dach_Fassade.pdf'],
  ['../Größe 12/2026', 'docx', 'Größe_12_2026.docx'],
  ['?!', 'xrechnung', 'Dokument_XRechnung.xml'],
  ['x'.repeat(81), 'xlsx', `${'x'.repeat(80)}.xlsx`],
  ['Neue Rechnung', 'pdf', 'RE_2027_0001_Neue_Rechnung.pdf', 'RE-2027-0001'],
  ['Neuer Brief', 'docx', 'Amtsgericht_Neuer_Brief_Klage_Haug.docx', '', 'Klage Haug'],
  ['Antrag', 'pdf', `Amtsgericht_Antrag_${'x'.repeat(61)}.pdf`, '', 'x'.repeat(90)],
  ['Klage Haug vom 4.1.', 'pdf', 'Amtsgericht_Klage_Haug_vom_4_1.pdf', '', 'Klage Haug'],
  ['Kopie von Angebot Harms', 'pdf', 'AN_2027_0001_Feier_Onken.pdf', 'AN-2027-0001', 'Feier Onken'],
  ['Rechnung RE-2027-0001', 'pdf', 'Rechnung_RE_2027_0001.pdf', 'RE-2027-0001'],
] as const)('downloads "%s" as %s', (title, format, name, number?: string, subject?: string) => {
  // Only the first line of the recipient goes into the name. In the row with 90 letters,
  // "Amtsgericht_Antrag_" takes 19 characters and leaves 61 of the 80.
  const meta = subject ? { recipient: 'Amtsgericht\nHafen 1', subject } : {}
  // A number or subject that the title already holds isn't repeated.
  expect(exportFileName(title, format, number, meta)).toBe(name)
})

it.each([
  ['tab', ['table', 'liveTable', 'liveRefresh']],
  ['KI', ['ai']],
  ['über', ['h1', 'h2', 'h3']],
  [' ueber', ['h1', 'h2', 'h3']],
])('offers for "/%s"', (query, ids) => {
  // The order of the ids counts as well.
  expect(filterSlashItems(query).map(({ id }) => id)).toEqual(ids)
})
