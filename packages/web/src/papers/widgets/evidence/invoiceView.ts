/*
 * Turns the active facts of a document into labelled, formatted rows for an invoice page. Facts
 * are looked up by key and formatted with the document's currency; a missing one becomes an empty
 * text, which later drops its row. The sender alone falls back on the document itself, first on
 * its sender's name and then on its title.
 */
import { activeFacts, factLabel, formatFactValue } from '@vandrel/shared'
import type { DocumentDetail } from '@vandrel/shared/wire/documents'

export interface InvoiceRow {
  label: string
  value: string
  /** What is to be paid. */
  isMain?: boolean
}

/** An XML invoice as a person would have written it, from its facts alone. Rows without a value are left out. */
export function invoiceView(
  doc: Pick<DocumentDetail, 'facts' | 'docType' | 'sender' | 'title'> & { currency?: string | null },
) {
  const facts = activeFacts(doc.facts)
  // The first match wins: of several active facts with one key, the others don't show.
  const factOf = (key: string) => facts.find((fact) => fact.key === key)
  // A bare key is enough for a label, so rows can be built before it is known whether they have a
  // value.
  const labelOf = (key: string) => factLabel(factOf(key) ?? { key }, doc.docType)
  const valueOf = (key: string) => {
    const fact = factOf(key)
    return fact ? formatFactValue(fact, doc.currency) : ''
  }
  const filled = (rows: InvoiceRow[]) => rows.filter(({ value }) => value)

  const [skonto, skontoDate] = [valueOf('skonto_percent'), valueOf('skonto_date')]
  // `due` also decides which total is the main one: without an amount due its own row is dropped
  // and the gross sum is marked instead, so one of the two stands out whenever either is there.
  const [prepaid, due] = [valueOf('prepaid'), valueOf('amount_due')]

  return {
    /** What somebody typed: the supplier has written another value there, or none. */
    typed: facts.filter(({ source }) => source === 'user').map(({ key }) => labelOf(key)),
    sender: valueOf('sender') || doc.sender?.name || doc.title,
    recipient: valueOf('recipient'),
    number: valueOf('invoice_number'),
    details: filled([
      { label: 'Rechnungsnummer', value: valueOf('invoice_number') },
      { label: 'Datum', value: valueOf('invoice_date') },
      { label: 'Fällig am', value: valueOf('due_date') },
      { label: 'Bestellnummer', value: valueOf('order_number') },
      { label: 'Lieferschein', value: valueOf('delivery_note_number') },
      { label: 'Projekt', value: valueOf('project') },
      { label: 'Kostenstelle', value: valueOf('cost_center') },
      { label: 'Skonto', value: skonto && skontoDate ? `${skonto} bis ${skontoDate}` : skonto },
    ]),
    positions: valueOf('positions'),
    totals: filled([
      { label: 'Netto', value: valueOf('total_net') },
      { label: 'USt.', value: valueOf('total_tax') },
      { label: 'Brutto', value: valueOf('total_gross'), isMain: !due },
      { label: labelOf('prepaid'), value: prepaid && `− ${prepaid}` },
      { label: labelOf('amount_due'), value: due, isMain: true },
    ]),
    payment: filled([
      { label: 'IBAN', value: valueOf('iban') },
      { label: 'USt-IdNr.', value: valueOf('vat_id') },
    ]),
  }
}
