/*
 * Turns a stored file into lines of text and, where there is one, an e-invoice, choosing the way
 * by MIME type. A PDF goes to the reader process, while mails, XML and other text are decoded here
 * and get no page sizes.
 */
import { readFile } from 'node:fs/promises'
import { decodeXml } from '@vandrel/shared'
import type { Server } from '../core/server'
import { readEinvoice, type Einvoice } from '../einvoice/readEinvoice'
import { pdfReaderOf, type PdfContent } from './pdfReader'
import { readMail } from './readMail'

export interface FileContent extends Omit<PdfContent, 'xmlFiles'> {
  einvoice: Einvoice | null
}

const PLAIN_TEXT = /^(text\/|application\/xml$|message\/rfc822$)/
const MARKUP = /\/(xml|html)$/
const MAX_TEXT_LENGTH = 1_000_000

/** The text of a file, line by line, and the e-invoice that it is or embeds. A picture or a scan has neither. */
export async function readContent(server: Server, file: string, mime: string): Promise<FileContent> {
  if (mime === 'application/pdf') {
    const { xmlFiles, ...text } = await pdfReaderOf(server)(file)
    return { ...text, einvoice: einvoiceAmong(xmlFiles) }
  }
  // Other types give an empty result and no error, and the file isn't even opened.
  if (!PLAIN_TEXT.test(mime)) return { lines: [], pages: [], einvoice: null }

  const bytes = await readFile(file)
  const text = mime === 'message/rfc822' ? readMail(bytes).text : decodeXml(bytes)
  const start = text.slice(0, MAX_TEXT_LENGTH)
  // Tags go before the split, since one may span several lines, and each leaves a blank so that
  // neighbouring words stay apart.
  const lines = (MARKUP.test(mime) ? start.replace(/<[^<>]*>/g, ' ') : start)
    .split(/\r\n?|\n/)
    .map((line) => ({ text: line.trim(), page: 1, box: null }))
  // The e-invoice is read from the whole text, as XML cut at the limit would no longer parse.
  return { lines, pages: [], einvoice: mime.endsWith('/xml') ? readEinvoice(text) : null }
}

export const einvoiceAmong = (xmlFiles: Uint8Array[]) =>
  xmlFiles.map((bytes) => readEinvoice(decodeXml(bytes))).find(Boolean) ?? null
