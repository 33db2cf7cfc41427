import { EncryptedPDFError, PDFDocument, type PDFFont } from '@cantoo/pdf-lib'
import { Refusal } from '../http/refusal'

/** Opens a PDF for `work`. A damaged file can fail at any step and in any way; each ends in one German sentence. */
export async function withPdf<Result>(
  bytes: Uint8Array,
  work: (pdf: PDFDocument) => Result | Promise<Result>,
) {
  try {
    const pdf = await PDFDocument.load(bytes, { updateMetadata: false })
    if (pdf.getPages().length === 0) throw new Error('no pages')
    return await work(pdf)
  } catch (error) {
    if (error instanceof Refusal) throw error
    if (error instanceof EncryptedPDFError) {
      throw new Refusal(
        422,
        'pdf_protected',
        'Dieses PDF ist geschützt. Ohne sein Passwort kann ich es nicht ändern.',
      )
    }
    const message = 'Dieses PDF kann ich nicht bearbeiten. Vielleicht ist die Datei beschädigt.'
    throw new Refusal(422, 'pdf_damaged', message, { cause: String(error) })
  }
}

/** Leaves the look of form fields as it is. */
export const bytesOf = (pdf: PDFDocument) =>
  pdf.save({ updateFieldAppearances: false, addDefaultPage: false })

const hasSign = (font: PDFFont, sign: string) => font.getCharacterSet().includes(sign.codePointAt(0)!)

/** The fonts that every reader brings know only the letters of Western Europe. */
export const isPrintable = (font: PDFFont, text: string) =>
  [...text].every((sign) => /\s/.test(sign) || hasSign(font, sign))

const PLAIN_LETTERS: Record<string, string> = { ı: 'i', ł: 'l', Ł: 'L', đ: 'd', Đ: 'D' }

/** Letters that the font lacks lose their accents: "Şahin" becomes "Sahin". */
export const nearestPrintable = (font: PDFFont, text: string) =>
  [...text.normalize('NFC').replace(/\s/g, ' ')]
    .map((sign) => (hasSign(font, sign) ? sign : (PLAIN_LETTERS[sign] ?? sign.normalize('NFD')[0])))
    .join('')

/** For a text that must be written whatever it holds: a sign without a near one becomes a question mark. */
export const printableAnyway = (font: PDFFont, text: string) =>
  [...nearestPrintable(font, text)].map((sign) => (hasSign(font, sign) ? sign : '?')).join('')
