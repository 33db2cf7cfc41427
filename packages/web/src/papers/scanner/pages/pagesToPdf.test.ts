/*
 * Compares finished PDFs as text, down to byte offsets, because a cross-reference table that is
 * off by one byte points at the wrong place. The small helpers turn the bytes into a string and
 * read the table back out of it. Page fitting and naming are checked on their own.
 */
import { expect, it } from 'vitest'
import { jpegBytes } from '@/testing/pictures'
import { fitToA4, jpegPagesToPdf, pdfNameFor } from './pagesToPdf'

/**
 * One character per byte, so positions in the string are byte offsets; decoding as UTF-8 would
 * shift them.
 */
const asText = (bytes: Uint8Array) => String.fromCharCode(...bytes)
/**
 * The free entry 0 ends in "f" and is left out.
 */
const offsetsIn = (pdf: string) => [...pdf.matchAll(/(\d{10}) 00000 n \n/g)].map((entry) => Number(entry[1]))

it('writes one page to the byte', () => {
  const jpeg = jpegBytes(1200, 1600, { length: 1000 })
  const pdf = asText(jpegPagesToPdf([jpeg]))

  // The first object starts at 19 because the four letters in the header take two bytes each.
  expect(offsetsIn(pdf)).toEqual([19, 68, 125, 261, 1431])
  expect(pdf).toContain(`stream\n${asText(jpeg)}\nendstream`)
  expect(pdf).toContain('<< /Length 36 >>\nstream\nq 595.28 0 0 793.71 0 0 cm /Im0 Do Q\n')
  expect(pdf).toMatch(/startxref\n1517\n%%EOF\n$/)
  expect(pdf).toHaveLength(1701)
})

it('points at every object of several pages, each in its own colours', () => {
  const pages = [{ components: 1 }, { components: 4 }, { marker: 0xc2 }].map((kind) =>
    jpegBytes(30, 20, kind),
  )
  const pdf = asText(jpegPagesToPdf(pages))

  expect(pdf).toContain('/Kids [3 0 R 6 0 R 9 0 R] /Count 3')
  expect(pdf.match(/\/Device\w+/g)).toEqual(['/DeviceGray', '/DeviceCMYK', '/DeviceRGB'])
  expect(offsetsIn(pdf)).toEqual(
    Array.from({ length: 11 }, (_, index) => pdf.indexOf(`\n${index + 1} 0 obj`) + 1),
  )
})

it('writes nothing without pages, or with one that is no JPEG', () => {
  expect(() => jpegPagesToPdf([])).toThrow('Keine Seiten')
  const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47])
  expect(() => jpegPagesToPdf([jpegBytes(30, 20), png])).toThrow('Seite 2 ist kein JPEG')
})

// The last picture is slightly too tall for A4, so its height sets the scale and the width stays
// at 595.18.
it.each([
  [1600, 1200, 793.71, 595.28],
  [500, 500, 595.28, 595.28],
  [2480, 3508, 595.18, 841.89],
])('fits %i × %i pixels on A4', (width, height, w, h) => {
  expect(fitToA4(width, height)).toEqual({ w, h })
})

it.each([
  ['Scan-20260305-1405-1.jpg', 'Scan-20260305-1405.pdf'],
  ['Beleg.JPEG', 'Beleg.pdf'],
])('names the PDF after %s', (page, pdf) => {
  expect(pdfNameFor(page)).toBe(pdf)
})
