import {
  addDays,
  formatEur,
  formatIsoDate,
  isPaid,
  normalizeSearchText,
  parseDateText,
  todayIso,
} from '@vandrel/shared'
import type { BauSubcontractor } from '@vandrel/shared/wire/construction'
import type { PaymentCheck } from '@vandrel/shared/wire/documentRecord'
import { wholeFirm, type Firm, type Session } from '../core/session'
import {
  counts,
  directionOf,
  documents,
  documentsOf,
  parties,
  textOf,
  type StoredDocument,
} from '../documents/documents'
import { billedAmount } from '../documents/facts'
import { defects } from './siteDefects'

const SUBCONTRACTOR_TAG = 'nachunternehmer'
const CERTIFICATE = /freistellungsbescheinigung/i
const VALID_UNTIL = /\bbis\s+(?:zum\s+|einschließlich\s+)?(\d{1,2}\.\s?\d{1,2}\.\s?\d{4})/i
/** The tax office's letter is one of these. */
const CERTIFICATE_TYPES = ['bescheid', 'brief', 'sonstiges']
const EXPIRES_SOON_DAYS = 60
/** § 48 EStG */
const WITHHELD_SHARE = 0.15

/** Marked so, or chosen at a defect as the subcontractor's invoice. */
const isFromSubcontractor = (firm: Firm, document: StoredDocument) =>
  document.tags.some((tag) => tag.toLowerCase() === SUBCONTRACTOR_TAG) ||
  (defects(wholeFirm(firm)).where('invoiceDocumentId', document.id).length > 0 &&
    directionOf(firm, document) === 'in')

/** The latest certificate of the tax office that names the firm. One whose end can't be read doesn't count. */
function certificateOf(firm: Firm, name: string): BauSubcontractor['certificate'] {
  const wanted = normalizeSearchText(name)
  const found = documentsOf(firm)
    .filter((one) => CERTIFICATE_TYPES.includes(one.docType) && counts(one))
    .flatMap((one) => {
      const text = `${one.title}\n${textOf(firm, one)}`
      if (!CERTIFICATE.test(text) || !normalizeSearchText(text).includes(wanted)) return []
      return { documentId: one.id, validUntil: parseDateText(VALID_UNTIL.exec(text)?.[1] ?? '') }
    })
  const [best] = found.sort((a, b) => (b.validUntil ?? '').localeCompare(a.validUntil ?? ''))
  if (!best) return { status: 'missing', validUntil: null, documentId: null }
  return { status: statusUntil(best.validUntil), ...best }
}

function statusUntil(validUntil: string | null): BauSubcontractor['certificate']['status'] {
  if (!validUntil) return 'missing'
  if (validUntil < todayIso()) return 'expired'
  return validUntil <= addDays(todayIso(), EXPIRES_SOON_DAYS) ? 'expiring' : 'valid'
}

/** Everyone with a subcontractor's papers, by name. */
export function subcontractorsOf(session: Session): BauSubcontractor[] {
  const papers = documentsOf(session).filter((one) => counts(one) && isFromSubcontractor(session, one))
  return [...new Set(papers.map(({ senderId }) => senderId))]
    .flatMap((partyId) => parties(session).get(partyId) ?? [])
    .map(({ id, name }) => ({
      partyId: id,
      name,
      certificate: certificateOf(session, name),
      invoices: papers.filter(({ senderId }) => senderId === id).length,
    }))
    .sort((a, b) => a.name.localeCompare(b.name, 'de'))
}

/** Whoever pays a subcontractor without a valid certificate owes the tax office its share. */
export function checkPayment(scope: Firm, document: StoredDocument): PaymentCheck {
  const firm = wholeFirm(scope) // the certificate may lie where only the office looks
  const sender = parties(firm).get(document.senderId)
  const isOwed = counts(document) && !isPaid(document) && directionOf(firm, document) === 'in'
  if (!sender || !isOwed) return { warning: null }
  const papers = documents(firm).where('senderId', sender.id)
  if (!papers.some((one) => !one.trash && isFromSubcontractor(firm, one))) return { warning: null }

  const { status, validUntil } = certificateOf(firm, sender.name)
  if (status === 'valid' || status === 'expiring') return { warning: null }
  const why =
    status === 'expired' && validUntil
      ? `Die Freistellungsbescheinigung von ${sender.name} ist am ${formatIsoDate(validUntil)} abgelaufen.`
      : `Von ${sender.name} liegt keine gültige Freistellungsbescheinigung vor.`
  const amount = billedAmount(document)
  const share = amount ? ` (${formatEur(amount * WITHHELD_SHARE)})` : ''
  return { warning: `${why} Behalte 15 % Bauabzugsteuer ein${share}.` }
}

/** For lists of what is to be approved or paid: nobody reads the bill's page for a payment that they know. */
export const withholdingRemark = (firm: Firm, document: StoredDocument | undefined) =>
  document && checkPayment(firm, document).warning ? '15 % Bauabzugsteuer einbehalten' : ''
