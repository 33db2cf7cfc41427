/*
 * Keeps the orders to craftsmen with their links to documents, and works out what they cost. Only
 * the document's id and role are stored; titles, the invoiced sum and its difference from the
 * estimate are derived anew whenever an order is described. Linking an invoice moves the status to
 * settled, and removing the last one moves it back to done. Invoices to link are found by the
 * order number, which is given out on creation.
 */
import { toCents, toEuros, todayIso } from '@vandrel/shared'
import type {
  CraftsmanOrder,
  CraftsmanOrderDetails,
  CraftsmanOrderRole,
  InvoiceSuggestion,
} from '@vandrel/shared/wire/rental'
import { firmTable, staff, type Session } from '../core/session'
import { counts, documents, documentsOf, textOf, type StoredDocument } from '../documents/documents'
import { activeFact, euroAmount } from '../documents/facts'

interface LinkedDocument {
  documentId: string
  rolle: CraftsmanOrderRole
}

export interface StoredOrder extends Omit<CraftsmanOrder, 'rechnungSumme' | 'abweichung' | 'dokumente'> {
  dokumente: LinkedDocument[]
}

export const orders = firmTable<StoredOrder>('craftsmanOrders', {
  missing: 'Diesen Auftrag gibt es nicht mehr.',
  visibleTo: staff,
})

export function addOrder(session: Session, details: CraftsmanOrderDetails): StoredOrder {
  const year = todayIso().slice(0, 4)
  // Cancelled orders count too, since cancelling only changes their status. After six orders in
  // 2026 the next is HA-2026-0007.
  const inYear = orders(session).list(({ nummer }) => nummer.startsWith(`HA-${year}-`)).length
  return orders(session).add({
    ...details,
    nummer: `HA-${year}-${String(inYear + 1).padStart(4, '0')}`,
    status: 'beauftragt',
    createdAt: new Date().toISOString(),
    dokumente: [],
  })
}

/** With those of its documents that the caller may see. */
export function describeOrder(session: Session, order: StoredOrder): CraftsmanOrder {
  // Links to documents that are in the trash or not found for this session are skipped here but
  // stay stored. The sum below therefore covers only the invoices that remain.
  const linked = order.dokumente.flatMap((link) => {
    const document = documents(session).get(link.documentId)
    return document && !document.trash ? { ...link, document } : []
  })
  const amounts = linked.flatMap(({ rolle, document }) => {
    const amount = rolle === 'rechnung' ? euroAmount(document) : null
    return amount === null ? [] : toCents(amount)
  })
  // Null means that no invoice has a known amount, which differs from invoices that add up to
  // zero. Adding whole cents avoids the rounding errors of euro fractions. With an estimate of 500
  // €, invoices of 320.50 € and 210 € give 530.50 € and a difference of 30.50 €; a negative one
  // means cheaper than estimated.
  const invoicedCents = amounts.length > 0 ? amounts.reduce((sum, cents) => sum + cents, 0) : null
  const { schaetzung } = order
  return {
    ...order,
    rechnungSumme: invoicedCents === null ? null : toEuros(invoicedCents),
    abweichung:
      invoicedCents === null || schaetzung === null ? null : toEuros(invoicedCents - toCents(schaetzung)),
    dokumente: linked.map(({ documentId, rolle, document }) => ({
      documentId,
      rolle,
      title: document.title,
    })),
  }
}

/** An invoice settles the order. */
export function linkDocument(session: Session, id: string, link: LinkedDocument) {
  // A document has at most one link per order: linking it again replaces the old role and moves it
  // to the end.
  const { dokumente, status } = orders(session).require(id)
  return orders(session).patch(id, {
    dokumente: [...dokumente.filter(({ documentId }) => documentId !== link.documentId), link],
    status: link.rolle === 'rechnung' ? 'abgerechnet' : status,
  })
}

/** Without its last invoice, a settled order is only done. */
export function unlinkDocument(session: Session, id: string, documentId: string) {
  const order = orders(session).require(id)
  const dokumente = order.dokumente.filter((link) => link.documentId !== documentId)
  // Looks at what remains, so an order with two invoices stays settled when one is removed. A
  // cancelled order keeps its status either way.
  const isSettled = dokumente.some(({ rolle }) => rolle === 'rechnung')
  return orders(session).patch(id, {
    dokumente,
    status: order.status === 'abgerechnet' && !isSettled ? 'erledigt' : order.status,
  })
}

/** Invoices that carry the order's number, and belong to no order yet. */
export function suggestInvoices(session: Session, { nummer }: StoredOrder): InvoiceSuggestion[] {
  // Covers the links of all listed orders whatever their role, this order's own included.
  const taken = new Set(
    orders(session)
      .list()
      .flatMap(({ dokumente }) => dokumente.map(({ documentId }) => documentId)),
  )
  return documentsOf(session)
    .filter((document) => counts(document) && document.docType === 'rechnung' && !taken.has(document.id))
    .flatMap((document) => {
      const found = findNumber(session, document, nummer)
      return found
        ? { documentId: document.id, title: document.title, amount: euroAmount(document), ...found }
        : []
    })
}

const QUOTE_AROUND = 40

/** First where the invoice states its order, then anywhere on its pages. */
function findNumber(
  session: Session,
  document: StoredDocument,
  nummer: string,
): Pick<InvoiceSuggestion, 'by' | 'quote'> | null {
  // The lookahead keeps HA-2026-1000 from matching inside HA-2026-10001. Without the global flag
  // the expression holds no position between the two searches.
  const number = new RegExp(`${nummer}(?!\\d)`, 'i')
  const stated = activeFact(document.facts, ['order_number'])
  if (stated && number.test(stated.valueText))
    return { by: 'bestellnummer', quote: stated.quote ?? stated.valueText }
  const text = textOf(session, document).replaceAll(/\s+/g, ' ')
  const at = text.search(number)
  if (at < 0) return null
  // A negative start would make slice count from the end of the text, so a match at position 10
  // starts the quote at 0 instead of -30. An end past the text is simply cut off.
  const quote = text.slice(Math.max(0, at - QUOTE_AROUND), at + nummer.length + QUOTE_AROUND)
  return { by: 'text', quote: quote.trim() }
}
