/*
 * Checks which first lines `stripLetterhead` takes off a draft. The text goes through the markdown
 * parser first, so each case compares real blocks with the draft's data, and what is left comes
 * back as plain words.
 */
import { expect, it } from 'vitest'
import { stripLetterhead } from './letterhead'
import { parseMarkdownBlocks } from './markdownBlocks'
import { docPlainText } from './richText'
import { paragraph } from './richTextNodes'

/**
 * The time behind the date and the double blank in the subject are deliberate: only the day
 * counts, and blanks are folded before the comparison.
 */
const draft = {
  draftedBy: 'assistant',
  recipient: { company: 'Nord Bau GmbH', street: 'Hafenweg 3', zip: '20457', city: 'Hamburg' },
  date: '2025-03-05T08:00:00Z',
  subject: 'Angebot  Halle 3',
}
const recipient = 'Nord Bau GmbH\nHafenweg 3\n20457 Hamburg'

function remaining(text: string, data: unknown = draft): string[] {
  return stripLetterhead(parseMarkdownBlocks(text), data).map(docPlainText)
}

// Recipient, date and subject are each tried once, in that order. In "nothing out of order" the
// subject goes, but the date's turn is already over, so "5.3.2025" stays.
it.each([
  ['everything', `${recipient}\n\nBerlin, 5.3.2025\n\nAngebot Halle 3\n\nGuten Tag`, ['Guten Tag']],
  ['date and subject alone', '05.03.2025\n\nANGEBOT HALLE 3\n\nGuten Tag', ['Guten Tag']],
  ['nothing out of order', 'Angebot Halle 3\n\n5.3.2025', ['5.3.2025']],
  ['no other recipient', 'Süd Bau GmbH\n\n5.3.2025', ['Süd Bau GmbH', '5.3.2025']],
  ['no other day', '6.3.2025\n\nGuten Tag', ['6.3.2025', 'Guten Tag']],
  ['no heading', '# Angebot Halle 3', ['Angebot Halle 3']],
])('drops %s', (_case, text, rest) => {
  expect(remaining(text)).toEqual(rest)
})

it.each(['vom', 'zum', 'bis', 'ab', 'seit', 'VOM'])('keeps a first line about a day with "%s"', (word) => {
  const line = `Ihre Nachricht ${word} 5.3.2025`
  expect(remaining(line)).toEqual([line])
})

// The sentence comes to 108 characters, beyond the limit of 60 for a date line.
it('keeps a long first line that ends with the date', () => {
  const line = `${'Wir haben die Arbeiten wie besprochen ausgeführt, '.repeat(2)}5.3.2025`
  expect(remaining(line)).toEqual([line])
})

it('drops the empty lines behind what it drops', () => {
  const [date] = parseMarkdownBlocks('5.3.2025')
  expect(stripLetterhead([date!, paragraph(), paragraph()], draft)).toEqual([])
})

it.each([
  ['as one text', recipient],
  ['line by line', recipient.split('\n')],
])('knows a recipient written %s', (_case, written) => {
  expect(remaining(recipient, { ...draft, recipient: written })).toEqual([])
})

// Only a `draftedBy` that is a string marks a draft, so the number 1 counts as little as no data
// at all.
it.each([null, {}, { ...draft, draftedBy: 1 }])('leaves what people wrote alone (%j)', (data) => {
  expect(remaining('5.3.2025', data)).toEqual(['5.3.2025'])
})
