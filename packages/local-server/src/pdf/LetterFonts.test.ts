/*
 * Checks that signs missing from the typeface come out as plain substitutes, while emoji without
 * one vanish. The stretches are joined before comparing, since a text is cut wherever its font
 * changes.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { expect, it } from 'vitest'
import { LetterFonts } from './LetterFonts'

it.each([
  ['Fuge ≤ 3 mm → Şahin 東', 'Fuge <= 3 mm -> Şahin ?'],
  ['Kater ♂, geimpft ✅, entwurmt ❌', 'Kater m, geimpft x, entwurmt -'],
  ['☑ Bis bald!💇🏻‍♀️❤️🇩🇪', '[x] Bis bald!'],
  ['Müller\u2011Lüdenscheid, Haus\u00ADtür, 10\u202F000 €', 'Müller-Lüdenscheid, Haustür, 10 000 €'],
  ['ﬂach, CO₂, 4 × 10⁹, 2⅓', 'flach, CO2, 4 × 10^9, 2 1/3'],
])('writes signs that the typeface lacks as one types them: „%s“', async (text, typed) => {
  const fonts = await LetterFonts.embed(await PDFDocument.create(), text)
  const written = fonts.stretches({ text }).map((stretch) => stretch.text)
  expect(written.join('')).toBe(typed)
})
