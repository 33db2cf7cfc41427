/*
 * Connects the web routes for finishing, cancelling and deriving invoices, for their number ranges
 * and for dunning to the billing functions. The handlers read and check the input, pass the
 * session on and shape the answer; the rules on numbers and amounts lie in the functions they
 * call. Routes on a single invoice go through billedDoc first, which refuses documents that are
 * neither offer nor invoice. Bad input is refused by throwing, before anything is written.
 */
import { isOutgoingDocKind, OUTGOING_DOC_KINDS } from '@vandrel/shared'
import type { CancelResult, DunningRun, FinalizeResult, InvoiceCheck } from '@vandrel/shared/wire/editor'
import { together } from '../core/session'
import type { Api, Call, Subject } from '../core/subject'
import { findValidDocument } from '../documents/documents'
import { billingTypeOf, describeEditorDoc, editorDocs, visibleId } from '../editor/editorDocs'
import { NO_EINVOICES } from '../editor/exportRoutes'
import { savePaid } from '../filing/paidMark'
import { readInput } from '../http/input'
import { invalid, notFound } from '../http/refusal'
import { dunningItems, writeReminder } from './dunning'
import { derive, describeChain } from './followUps'
import { baseRates, halfYearOf } from './interest'
import { cancel, finalize } from './issue'
import { changeRange, describeRange, gapReport, rangeOf, thisYear } from './numberRanges'
import { readinessOf } from './readiness'

function billedDoc(c: Call) {
  const doc = editorDocs(c.var.session).require(c.req.param('id'))
  const billingType = billingTypeOf(doc)
  if (!billingType) throw invalid('kind', 'Dieses Dokument ist weder ein Angebot noch eine Rechnung.')
  return { doc, billingType }
}

function invoiceRoutes(api: Api) {
  api.get('/invoices/:id/check', (c) => c.json(readinessOf(c.var.session, billedDoc(c).doc)))
  api.get('/invoices/:id/chain', (c) => c.json(describeChain(c.var.session, billedDoc(c).doc)))
  api.get('/editor-docs/:id/xrechnung-check', (c) => {
    const { missing, warnings } = readinessOf(c.var.session, billedDoc(c).doc)
    // NO_EINVOICES is added each time, so missing is never empty here, even for a document that
    // could be finalized.
    return c.json({ missing: [...missing, NO_EINVOICES], warnings } satisfies InvoiceCheck)
  })

  api.post('/invoices/:id/finalize', async (c) => {
    const { session } = c.var
    const { doc, billingType } = billedDoc(c)
    const final = await finalize(session, doc, billingType)
    // The issue is there on each way out of finalize: it returns a document that already had one,
    // or the one just issued.
    const { number, pdfDocumentId } = final.issue!
    const answer: FinalizeResult = {
      doc: describeEditorDoc(session, final),
      number,
      pdfDocumentId: visibleId(session, pdfDocumentId),
    }
    return c.json(answer)
  })

  api.post('/invoices/:id/cancel', async (c) => {
    const { session } = c.var
    // billedDoc lets offers and drafts through; cancel itself refuses them. A repeated request
    // gets the cancellation that exists already.
    const cancellation = await cancel(session, billedDoc(c).doc)
    return c.json({
      doc: describeEditorDoc(session, cancellation),
      number: cancellation.issue!.number,
    } satisfies CancelResult)
  })

  api.post('/invoices/:id/derive', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { doc } = billedDoc(c)
    const billingType = input.oneOf(
      'billingType',
      OUTGOING_DOC_KINDS.map(({ id }) => id),
    )
    // Left out, the share becomes null, and derive gets no percentage. 0 is refused, 100 is
    // allowed, and a number sent as text such as "30" is refused too.
    const { percent = null } = input.values
    if (percent !== null && !(typeof percent === 'number' && percent > 0 && percent <= 100))
      throw invalid('percent', 'Der Anteil liegt zwischen 0 und 100 Prozent.')
    return c.json(describeEditorDoc(session, derive(session, doc, billingType, percent)), 201)
  })
}

function rangeRoutes(api: Api) {
  // A year that is absent, 0 or no number falls back to the current one.
  const yearOf = (c: Call) => Number(c.req.query('year')) || thisYear()

  api.get('/invoices/number-ranges', (c) =>
    c.json(OUTGOING_DOC_KINDS.map(({ id }) => describeRange(rangeOf(c.var.session, id, yearOf(c))))),
  )
  api.get('/invoices/number-ranges/check', (c) => c.json(gapReport(c.var.session, yearOf(c))))
  api.put('/invoices/number-ranges/:billingType', async (c) => {
    const billingType = c.req.param('billingType')
    if (!isOutgoingDocKind(billingType)) throw notFound('Diese Belegart gibt es nicht.')
    // The answer describes the current year. If that year has numbers already, a new prefix is
    // stored for the next one, and the old prefix still comes back here.
    return c.json(describeRange(changeRange(c.var.session, billingType, await readInput(c))))
  })
}

function dunningRoutes(api: Api) {
  api.get('/invoices/dunning', (c) => c.json({ items: dunningItems(c.var.session) }))

  api.put('/invoices/base-rates', async (c) => {
    const input = await readInput(c)
    const [validFrom, { rate }] = [input.date('validFrom'), input.values]
    // interestOn looks a rate up by the first day of its half year, so one stored under another
    // day would never be found. 2025-03-10 belongs to 2025-01-01 and is refused; 2025-07-01 is its
    // own start and passes.
    if (!validFrom || validFrom !== halfYearOf(validFrom))
      throw invalid('validFrom', 'Der Basiszinssatz gilt ab dem 1. Januar oder dem 1. Juli.')
    // The base rate can be negative, so the limit applies to both sides of zero.
    if (typeof rate !== 'number' || Math.abs(rate) > 20)
      throw invalid('rate', 'Dieser Basiszinssatz kann nicht stimmen.')
    baseRates(c.var.session).put({ id: validFrom, rate })
    return c.json({ validFrom, rate })
  })

  api.post('/invoices/dunning/run', async (c) => {
    const { session } = c.var
    // Only the value true counts, not the text "true": one request may write many letters.
    if ((await readInput(c)).values.confirm !== true)
      throw invalid('confirm', 'Bitte bestätige den Mahnlauf.')
    // The list is worked out now and not taken from the request, so an invoice that is no longer
    // due gets no letter from an outdated page. Items without a next level are left out.
    const due = dunningItems(session).filter(({ nextLevel }) => nextLevel)
    // The letters are written in one common step, and writeReminder gets the whole list besides
    // the single invoice.
    const created = together(session, () =>
      due.map(({ documentId }) => writeReminder(session, findValidDocument(session, documentId), due)),
    )
    return c.json({ created } satisfies DunningRun)
  })

  api.post('/invoices/dunning/:id/draft', (c) => {
    const { session } = c.var
    return c.json(writeReminder(session, findValidDocument(session, c.req.param('id'))), 201)
  })

  api.post('/invoices/dunning/:id/paid', (c) => {
    const { session } = c.var
    savePaid(session, findValidDocument(session, c.req.param('id')), true)
    return c.body(null, 204)
  })
}

export default {
  routes(api) {
    invoiceRoutes(api)
    rangeRoutes(api)
    dunningRoutes(api)
  },
} satisfies Subject
