import { todayIso } from '../calendar/dates'
import { formatIsoDate } from '../money/germanFormat'
import { computeInvoiceTotals } from '../money/invoiceTotals'
import type { EditorDocKind, EditorDocMeta, Letterhead } from '../wire/editor'
import { looseText } from './draftValues'
import { kindNumberLabel } from './editorKinds'

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/** The firm's lines, which read the same on the screen and on paper. What is unknown is left out. */
export function firmLines(letterhead: Letterhead | null | undefined) {
  const { name, street, zip, city, phone, email, web, bank, iban, vatId, taxNumber, managingDirector } =
    letterhead ?? {}
  const sender = joined(street, [zip, city].filter(Boolean).join(' '))
  const address = joined(name, sender)
  const taxId = vatId ? `USt-IdNr. ${vatId}` : taxNumber && `Steuernummer ${taxNumber}`
  const director = managingDirector && `Geschäftsführer: ${managingDirector}`
  const numbers = joined(iban && `IBAN ${iban}`, taxId, director)
  return {
    sender,
    /** Stands above the recipient, and at the foot. */
    address,
    contacts: [phone && `Tel. ${phone}`, email, web].filter((item): item is string => !!item),
    /** Leads the date. */
    place: city ? `${city}, ` : '',
    account: numbers && joined(bank, numbers),
    printedFoot: joined(address, numbers),
  }
}

const dayOf = (value: unknown) => looseText(value) && formatIsoDate(looseText(value))

/** What is printed beside the address. What is unknown is left out. */
export function letterFacts(kind: EditorDocKind, meta: EditorDocMeta): [term: string, value: string][] {
  const isInvoice = kind === 'invoice'
  const facts: [string, string][] = [
    [kindNumberLabel(kind, meta.billingType), looseText(meta.number)],
    ['Ihr Zeichen', looseText(meta.reference)],
    ['Kunden-Nr.', looseText(meta.customerNumber)],
    ['Ihre USt-IdNr.', isInvoice ? looseText(meta.buyerVatId) : ''],
    ['Gültig bis', kind === 'offer' ? dayOf(meta.validUntil) : ''],
    ['Fällig am', isInvoice ? dayOf(computeInvoiceTotals(meta).dueDate) : ''],
    ['Leistungsdatum', isInvoice ? dayOf(meta.serviceDate) : ''],
    ['Bearbeiter', looseText(meta.contact)],
    ['Telefon', looseText(meta.phone)],
  ]
  return facts.filter(([, value]) => value)
}

/** A letter without a date bears today's. */
export const letterDate = ({ date }: EditorDocMeta) => formatIsoDate(looseText(date) || todayIso())
