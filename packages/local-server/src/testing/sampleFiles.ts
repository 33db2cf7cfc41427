import { PDFDocument } from '@cantoo/pdf-lib'
import { strToU8, zipSync } from 'fflate'
import { writePdf } from '../demo/writePdf'

/** A page for each text; an empty text makes a blank page. */
export const samplePdf = (...pages: string[]) =>
  writePdf(
    ...pages.map((page) =>
      page ? page.split('\n').map((text, at) => ({ text, x: 60, y: 100 + 30 * at, size: 18 })) : [],
    ),
  )

/** One field of each kind on the first page, and a remark on the second. */
export async function sampleForm() {
  const pdf = await PDFDocument.create()
  const [front, back] = [pdf.addPage(), pdf.addPage()]
  const form = pdf.getForm()
  const row = (at: number, width = 240) => ({ x: 60, y: 720 - 40 * at, width, height: 22 })
  front.drawText('Antrag auf Parkausweis', { x: 60, y: 770 })
  form.createTextField('Firma').addToPage(front, row(0))
  form.createTextField('Kennzeichen').addToPage(front, row(1))
  form.getTextField('Kennzeichen').setMaxLength(12)
  form.createCheckBox('Eilig').addToPage(front, row(2, 22))
  form.createDropdown('Dauer').addToPage(front, row(3))
  form.getDropdown('Dauer').addOptions(['Ein Monat', 'Ein Jahr'])
  form.createTextField('Aktenzeichen').addToPage(front, row(4))
  form.getTextField('Aktenzeichen').enableReadOnly()
  form.createTextField('Bemerkung').addToPage(back, row(0))
  form.getTextField('Bemerkung').enableMultiline()
  return Buffer.from(await pdf.save())
}

export const zipOf = (parts: Record<string, string>) =>
  Buffer.from(zipSync(Object.fromEntries(Object.entries(parts).map(([path, xml]) => [path, strToU8(xml)]))))

/** A letter in which Word has cut one placeholder into pieces. */
export const sampleLetter = () =>
  zipOf({
    'word/document.xml': `<w:document xmlns:w="w"><w:body>
      <w:p><w:pPr><w:pStyle w:val="Heading1"/></w:pPr><w:r><w:t>Angebot vom {{datum}}</w:t></w:r></w:p>
      <w:p><w:r><w:t xml:space="preserve">Guten Tag {{na</w:t></w:r><w:r><w:rPr><w:b/></w:rPr><w:t>me}}, danke!</w:t></w:r></w:p>
      <w:tbl>
        <w:tr><w:tc><w:p><w:r><w:t>Leistung</w:t></w:r></w:p></w:tc><w:tc><w:p><w:r><w:t>Preis</w:t></w:r></w:p></w:tc></w:tr>
        <w:tr><w:tc><w:p><w:r><w:t>{{leistung}}</w:t></w:r></w:p></w:tc><w:tc><w:p><w:r><w:t>{{preis}}</w:t></w:r></w:p></w:tc></w:tr>
      </w:tbl></w:body></w:document>`,
  })

/** What a reader shows of each page: its text, its turn, and where its words begin, in fractions from the top left. */
export async function pagesIn(bytes: Uint8Array) {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const opening = getDocument({ data: new Uint8Array(bytes), verbosity: 0 })
  const pdf = await opening.promise
  const pages = []
  for (let number = 1; number <= pdf.numPages; number += 1) {
    const page = await pdf.getPage(number)
    const view = page.getViewport({ scale: 1 })
    const words = (await page.getTextContent()).items.flatMap((item) => {
      if (!('str' in item) || !item.str.trim()) return []
      const [x, y] = view.convertToViewportPoint(item.transform[4], item.transform[5]) as [number, number]
      return [{ text: item.str, x: x / view.width, y: y / view.height }]
    })
    pages.push({ text: words.map(({ text }) => text).join(' '), turn: page.rotate, words })
  }
  await opening.destroy()
  return pages
}
