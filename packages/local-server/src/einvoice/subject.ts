/*
 * Checks electronic invoices over two ways: an open route for visitors and a session route for
 * stored documents. A visitor sends XML text or a Base64 PDF; `readPayload` turns either into an
 * `Einvoice`, which `checkEinvoice` then judges. Visitors' PDFs pass a gate that each server has
 * once, while stored documents go through `readContent` and do not touch that gate. On both ways
 * an unreadable PDF ends as a 422.
 */
import { perServer, type Server } from '../core/server'
import type { Subject } from '../core/subject'
import { findDocument } from '../documents/documents'
import { readInput, type Input } from '../http/input'
import { invalid, Refusal } from '../http/refusal'
import { pdfReaderOf, UnreadablePdf } from '../reading/pdfReader'
import { einvoiceAmong, readContent } from '../reading/readContent'
import { checkEinvoice, RULE_LIST } from './checkEinvoice'
import { readEinvoice, type Einvoice } from './readEinvoice'

/** Six megabytes as Base64. */
const LONGEST_PAYLOAD = 8 * 2 ** 20

/**
 * Other errors go on unchanged, so a fault of the server is not reported as a damaged file. The
 * return type `never` lets this stand in a `catch` without widening the type of the result.
 */
function refuseUnreadable(error: unknown): never {
  if (!(error instanceof UnreadablePdf)) throw error
  throw new Refusal(
    422,
    'pdf_damaged',
    'Dieses PDF kann ich nicht lesen. Vielleicht ist es beschädigt oder geschützt.',
  )
}

/** One at a time, and none waits: visitors must not take all readers from the papers of the firms. */
const visitorsReaderOf = perServer((server) => {
  let isBusy = false
  return async (bytes: Uint8Array) => {
    if (isBusy)
      throw new Refusal(429, 'busy', 'Ich prüfe gerade ein anderes PDF. Versuche es gleich noch einmal.')
    // No `await` lies between the test and this line, so two requests cannot both find the reader
    // free.
    isBusy = true
    try {
      // The `await` matters: with a bare `return` of the promise, `finally` would free the reader
      // while the PDF is still being read.
      return await pdfReaderOf(server)(bytes).catch(refuseUnreadable)
    } finally {
      isBusy = false
    }
  }
})

/** The file stays in memory: the visitor was promised that it is not stored. */
async function readPayload(server: Server, input: Input): Promise<Einvoice> {
  const rules = { label: 'Die Datei', max: LONGEST_PAYLOAD }
  if (!input.has('pdfBase64')) {
    const invoice = readEinvoice(input.optionalText('xml', rules) ?? '')
    if (!invoice)
      throw invalid('xml', 'Diese Datei ist keine E-Rechnung, die ich lesen kann (XRechnung oder ZUGFeRD).')
    return invoice
  }
  const bytes = new Uint8Array(Buffer.from(input.text('pdfBase64', rules), 'base64'))
  const invoice = einvoiceAmong((await visitorsReaderOf(server)(bytes)).xmlFiles)
  if (!invoice)
    throw invalid('pdfBase64', 'In diesem PDF steckt keine E-Rechnung: Es enthält kein Rechnungs-XML.')
  return invoice
}

export default {
  openRoutes(api, server) {
    api.get('/public/einvoice/rules', (c) => c.json(RULE_LIST))

    api.post('/public/einvoice/check', async (c) =>
      c.json({ check: checkEinvoice(await readPayload(server, await readInput(c))) }),
    )
  },

  routes(api, server) {
    api.get('/documents/:id/einvoice-check', async (c) => {
      const { id, mime, isEinvoice } = findDocument(c.var.session, c.req.param('id'))
      if (!isEinvoice && !mime.endsWith('/xml')) return c.json({ check: null })
      const { einvoice } = await readContent(server, server.files.original(id), mime).catch(refuseUnreadable)
      return c.json({ check: einvoice && checkEinvoice(einvoice) })
    })
  },
} satisfies Subject
