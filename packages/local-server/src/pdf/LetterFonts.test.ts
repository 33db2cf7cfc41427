import { PDFDocument } from '@cantoo/pdf-lib'
import { expect, it } from 'vitest'
import { LetterFonts } from './LetterFonts'

it('writes signs that the typeface lacks as one types them', async () => {
  const text = 'Fuge ≤ 3 mm → Şahin 😀'
  const fonts = await LetterFonts.embed(await PDFDocument.create(), text)
  const written = fonts.stretches({ text }).map((stretch) => stretch.text)
  expect(written.join('')).toBe('Fuge <= 3 mm -> Şahin ?')
})
