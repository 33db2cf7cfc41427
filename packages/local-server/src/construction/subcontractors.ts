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
import { wholeFirm, type Session } from '../core/session'
import {
  counts,
  directionOf,
  documentsOf,
  parties,
  textOf,
  type StoredDocument,
} from '../documents/documents'
import { billedAmount } from '../documents/facts'
import { defects } from './defects'

const SUBCONTRACTOR_TAG = 'nachunternehmer'
const CERTIFICATE = /freistellungsbescheinigung/i
const VALID_UNTIL = /\bbis\s+(?:zum\s+|einschließlich\s+)?(\d{1,2}\.\s?\d{1,2}\.\s?\d{4})/i
/** The tax office's letter is one of these. */
const CERTIFICATE_TYPES = ['bescheid', 'brief', 'sonstiges']
const EXPIRES_SOON_DAYS = 60
/** § 48 EStG */
const WITHHELD_SHARE = 0.15

/** Marked so, or chosen at a defect as the subcontractor's invoice. */
const isFromSubcontractor = (session: Session, document: StoredDocument) =>
  document.tags.some((tag) => tag.toLowerCase() === SUBCONTRACTOR_TAG) ||
  (defects(wholeFirm(session)).where('invoiceDocumentId', document.id).length > 0 &&
    directionOf(session, document) === 'in')

/** The latest certificate of the tax office that names the firm. One whose end can't be read doesn't count. */
function certificateOf(session: Session, name: string): BauSubcontractor['certificate'] {
  const wanted = normalizeSearchText(name)
  const found = documentsOf(session)
    .filter((one) => CERTIFICATE_TYPES.includes(one.docType) && counts(one))
    .flatMap((one) => {
      const text = `${one.title}\n${textOf(session, one)}`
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
export function checkPayment(session: Session, document: StoredDocument): PaymentCheck {
  const sender = parties(session).get(document.senderId)
  const isOwed = counts(document) && !isPaid(document) && directionOf(session, document) === 'in'
  if (!sender || !isOwed) return { warning: null }
  const papers = documentsOf(session).filter(({ senderId }) => senderId === sender.id)
  if (!papers.some((one) => isFromSubcontractor(session, one))) return { warning: null }

  const { status, validUntil } = certificateOf(session, sender.name)
  if (status === 'valid' || status === 'expiring') return { warning: null }
  const why =
    status === 'expired' && validUntil
      ? `Die Freistellungsbescheinigung von ${sender.name} ist am ${formatIsoDate(validUntil)} abgelaufen.`
      : `Von ${sender.name} liegt keine gültige Freistellungsbescheinigung vor.`
  const amount = billedAmount(document)
  const share = amount ? ` (${formatEur(amount * WITHHELD_SHARE)})` : ''
  return { warning: `${why} Behalte 15 % Bauabzugsteuer ein${share}.` }
}
