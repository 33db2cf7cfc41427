/*
 * Pins down the texts around mailing a document as a PDF: the proposed subject and body, the one
 * warning shown beforehand, the check of the recipients and the mailto link. The functions are
 * pure, so each case passes plain data and compares the returned text. Most tables pair an input
 * that must raise a warning with a near miss that must give null.
 */
import { makeText, paragraph } from '@vandrel/shared'
import { expect, it } from 'vitest'
import { areRecipientsValid, mailtoLink, oddityOf, proposedMail } from './mailDraftTexts'

// A subject equal to the label is not repeated, hence "Rechnung RE-1" with nothing behind it. A
// subject that starts with the label loses it, so "Angebot: Küche" gives "Angebot AN-3 – Küche". A
// blank subject falls back to the title.
it.each([
  ['invoice', { number: ' RE-1 ', subject: 'Rechnung' }, 'Rechnung RE-1', 'unsere Rechnung „Rechnung“'],
  [
    'invoice',
    { number: 'GS-1', subject: 'Gutschrift', billingType: 'gutschrift' },
    'Gutschrift GS-1',
    'unsere Gutschrift „Gutschrift“',
  ],
  ['offer', { number: 'AN-2', subject: 'Küche' }, 'Angebot AN-2 – Küche', 'unser Angebot „Küche“'],
  ['offer', { number: 'AN-3', subject: 'Angebot: Küche' }, 'Angebot AN-3 – Küche', 'unser Angebot „Küche“'],
  ['letter', { subject: ' ' }, 'Brief – Titel', 'unser Schreiben „Titel“'],
  ['note', {}, 'Notiz – Titel', 'das Dokument „Titel“'],
] as const)('proposes a mail for the kind %s', (kind, meta, subject, phrase) => {
  expect(proposedMail('Titel', kind, meta, 'Miriam')).toMatchObject({
    subject,
    body: expect.stringContaining(`anbei erhalten Sie ${phrase} als PDF.`),
  })
})

// The row with placeholders names {{anrede}} once although the text has it twice, in the order of
// first appearance.
it.each([
  ['draft', 'Fertig', 'steht quer „ENTWURF“'],
  ['cancelled', 'Fertig', 'storniert'],
  ['final', 'Fertig', null],
  [undefined, '{{anrede}} ab {{termin}}, {{anrede}}', 'noch {{anrede}}, {{termin}}.'],
  [undefined, 'Sehr geehrte Damen und Herren, hier beginnt Dein Text.', 'noch „hier beginnt Dein Text.“'],
] as const)('says what is odd about a PDF that is to be mailed: %s, %s', (status, text, odd) => {
  const letter = { title: 'Brief', content: paragraph(makeText(text)), meta: {} }
  // A null in the table passes through the && and demands exactly null, while a text only has to
  // be contained in the warning.
  expect(oddityOf(letter, status)).toEqual(odd && expect.stringContaining(odd))
})

it('says that a copied letter without a subject bears the name of the former customer', () => {
  const copy = { title: 'Kopie von Absage Hofer', content: paragraph(makeText('Guten Tag')), meta: {} }
  expect(oddityOf(copy)).toContain('Als Betreff steht im Dokument „Kopie von Absage Hofer“.')
  expect(oddityOf({ ...copy, title: 'Neuer Brief' })).toContain('„Neuer Brief“') // as the template called it
  // With a subject of its own the copy gets past the title check, and "Guten Tag" names nobody who
  // could be missing from the address.
  expect(oddityOf({ ...copy, meta: { subject: 'Absage' } })).toBeNull()
  expect(oddityOf({ ...copy, title: 'Absage Lindner' })).toBeNull()
})

// One shared word is enough to count as addressed, so "Hofer und Familie" fits "Anna Hofer". The
// "von" in both "von Alten" and "Maria von Brandt" must not count, or the wrong greeting would
// pass. "Damen und Herren" holds no name to compare.
it.each([
  ['Sehr geehrte Frau Dr. Hofer,\nanbei', 'Herrn\nJens Lindner', 'noch „Sehr geehrte Frau Dr. Hofer“'],
  ['Sehr geehrte Frau Dr. Hofer,\nanbei', 'Dr. Anna Hofer\nWeg 2', null],
  ['Sehr geehrter Herr von Alten,', 'Maria von Brandt\nWeg 2', 'noch „Sehr geehrter Herr von Alten“'],
  ['Liebe Frau Hofer und Familie,', 'Anna Hofer\nWeg 2', null],
  ['Sehr geehrte Damen und Herren,', 'Holz Maier GmbH', null],
])('says that a copied letter greets another than it is addressed to: %j, %j', (text, recipient, odd) => {
  const copy = { title: 'Kopie von Absage', content: paragraph(makeText(text)) }
  const meta = { subject: 'Absage', recipient }
  expect(oddityOf({ ...copy, meta })).toEqual(odd && expect.stringContaining(odd))
})

// Either sign is enough: the bare subject "Rechnung" in the first row, the billing sentence in the
// second. The third row has "Rechnung" inside a longer subject and "Wir berechnen Ihnen" in
// another sentence, and neither may set off the warning.
it.each([
  ['Rechnung', 'Wir schreiben Ihnen gut:', true],
  ['Gutschrift', 'Vielen Dank. Wir berechnen Ihnen folgende Leistungen:', true],
  ['Gutschrift zur Rechnung 4711', 'Wir berechnen Ihnen nur, was ankam, und schreiben gut:', false],
])('says that a credit note begun as an invoice still asks for money: %s, %s', (subject, text, isTold) => {
  const note = { title: 'Neue Rechnung', content: paragraph(makeText(text)) }
  // The same texts are fine in a real invoice, so without the billing type there must be no
  // warning.
  expect(oddityOf({ ...note, meta: { subject } }, 'final')).toBeNull()
  const odd = oddityOf({ ...note, meta: { subject, billingType: 'gutschrift' } }, 'final')
  expect(odd?.includes('noch wie eine Rechnung') ?? false).toBe(isTold)
})

it('names who has an open comment on a letter that is to go out', () => {
  const comment = (author: string, resolved: boolean) => ({
    ...{ id: author, text: 'Der Preis stimmt nicht', author, authorId: null, at: '2027-01-04T08:00:00Z' },
    resolved,
  })
  const comments = [comment('Leyla', false), comment('Jonas', true)]
  const letter = { title: 'Brief', content: paragraph(makeText('Guten Tag')), meta: { comments } }
  expect(oddityOf(letter)).toBe('1 Kommentar ist noch offen (Leyla).')
  // Once a status is given, open comments are no longer mentioned.
  expect(oddityOf(letter, 'final')).toBeNull()
  // What is left after the slice is the resolved comment of Jonas.
  expect(oddityOf({ ...letter, meta: { comments: comments.slice(1) } })).toBeNull()
})

it.each([
  [' ', true],
  ['a@b.de; c@d.de,e@f.de', true],
  ['a@b', false],
  ['a@b.de;', false],
  ['a b@c.de', false],
])('takes the recipients %j: %s', (to, isValid) => {
  expect(areRecipientsValid(to)).toBe(isValid)
})

it('writes to each recipient, and lets no text add a field to the link', () => {
  // The & and = of the subject must arrive encoded, or "bcc=x" would become a field of its own.
  // The line break of the body becomes %0D%0A.
  expect(mailtoLink({ to: ' a@b.de; c@d.de ', subject: 'A&bcc=x', body: '1\n2' })).toEqual({
    href: 'mailto:a%40b.de,c%40d.de?subject=A%26bcc%3Dx&body=1%0D%0A2',
    leavesOutText: false,
  })
})

it('leaves a text out of the link with which Windows would open no mail program', () => {
  // Each "ü" takes six characters once encoded (%C3%BC), so 350 of them make 2100 and exceed the
  // limit of 2000, though the text itself is short.
  const mail = { to: 'a@b.de', subject: 'Angebot', body: 'ü'.repeat(350) }
  expect(mailtoLink(mail)).toEqual({ href: 'mailto:a%40b.de?subject=Angebot', leavesOutText: true })
})
