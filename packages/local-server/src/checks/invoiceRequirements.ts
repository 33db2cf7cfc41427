/*
 * Finds out which particulars an invoice seems to lack, and words the result for the reader.
 * `checkInvoice` first sets aside papers it doesn't apply to, then picks the requirements by
 * amount and keeps those that neither a fact nor the text meets. The labels of these make up both
 * the list and the message, in the order of `REQUIREMENTS`.
 */
import type { InvoiceRequirementsCheck } from '@vandrel/shared/wire/documentRecord'
import type { StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

/** Up to this gross amount § 33 UStDV asks for less. */
const SMALL_AMOUNT = 250

interface Requirement {
  label: string
  /** It is met by one of these facts, or by these words in the text. */
  keys: string[]
  /**
   * Without the `g` flag, `test` remembers no position, so these shared patterns can be used for
   * one invoice after another.
   */
  words?: RegExp
  alsoForSmall?: true
}

const REQUIREMENTS: Requirement[] = [
  { label: 'Rechnungssteller', keys: ['sender'], alsoForSmall: true },
  { label: 'Empfänger', keys: ['recipient'] },
  { label: 'Steuernummer oder USt-IdNr.', keys: ['vat_id'], words: /steuer-?(nummer|nr)|ust\.?-?id/i },
  { label: 'Rechnungsdatum', keys: ['invoice_date'], alsoForSmall: true },
  { label: 'Rechnungsnummer', keys: ['invoice_number'] },
  {
    label: 'Leistungsdatum',
    keys: ['service_period_start', 'service_period_end'],
    words: /(leistungs|liefer)(datum|zeit)/i,
  },
  { label: 'Nettobetrag', keys: ['total_net'] },
  { label: 'Rechnungsbetrag', keys: ['total_gross'], alsoForSmall: true },
  {
    label: 'Umsatzsteuer oder Hinweis auf die Befreiung',
    keys: ['total_tax'],
    words:
      /(umsatzsteuer|ust\.?|mwst\.?)\s*\d+\s*%|\d+\s*%\s*(umsatzsteuer|ust|mwst)|steuerfrei|§\s*(19|13b)\s*UStG/i,
    alsoForSmall: true,
  },
]

export function checkInvoice(
  {
    docType,
    status,
    facts,
    amountGross,
  }: Pick<StoredDocument, 'docType' | 'status' | 'facts' | 'amountGross'>,
  text: string,
): InvoiceRequirementsCheck {
  if (docType !== 'rechnung' || (status !== 'filed' && status !== 'needs_review')) {
    return { applies: false, missing: [], message: '', kleinbetrag: false }
  }
  // An unknown amount counts as not small, so the full list is asked for.
  const kleinbetrag = amountGross !== null && amountGross <= SMALL_AMOUNT
  // One fact of several is enough: a `service_period_start` without an end already meets
  // `Leistungsdatum`.
  const missing = REQUIREMENTS.filter(({ alsoForSmall }) => alsoForSmall || !kleinbetrag)
    .filter(({ keys, words }) => !activeFact(facts, keys) && !words?.test(text))
    .map(({ label }) => label)
  const outcome =
    missing.length > 0
      ? `Nicht gefunden: ${missing.join(', ')}.`
      : 'Namen, Nummern, Daten und Beträge sind da.'
  return {
    applies: true,
    missing,
    kleinbetrag,
    message: `${outcome} Anschriften und Positionen prüfe ich nicht.`,
  }
}
