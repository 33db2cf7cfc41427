/*
 * Keeps links between two documents of a firm, proposes them when two papers carry the same
 * number, and describes one from the side of either document. Proposals are stored with the status
 * proposed. What goes out holds only the other end, picked by the document at which the link is
 * shown.
 */
import { docTypeLabel } from '@vandrel/shared'
import type { DocumentLink } from '@vandrel/shared/wire/documents'
import { firmTable, wholeFirm, type Firm } from '../core/session'
import { copiesOf } from '../documents/copies'
import { counts, documents, visibleWithDocument, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'

/** Two documents that belong together; it shows at both. */
export interface StoredLink extends Pick<DocumentLink, 'id' | 'status' | 'confidence' | 'reason'> {
  fromId: string
  toId: string
}

export const links = firmTable<StoredLink>('links', {
  missing: 'Diese Verknüpfung gibt es nicht mehr.',
  // A link shows the title of its other end, so both documents have to be visible to the session
  // before the link is.
  visibleTo(session) {
    const isVisible = visibleWithDocument(session)
    return ({ fromId, toId }) => isVisible({ documentId: fromId }) && isVisible({ documentId: toId })
  },
})

const storedLinksOf = (firm: Firm, id: string) => [
  ...links(firm).where('fromId', id),
  ...links(firm).where('toId', id),
]

export function linksOf(firm: Firm, document: StoredDocument): DocumentLink[] {
  return storedLinksOf(firm, document.id).map((link) => describeLink(firm, link, document.id))
}

/** The link as it shows at one of its two documents. */
export function describeLink(
  firm: Firm,
  { fromId, toId, ...link }: StoredLink,
  atId: string | undefined,
): DocumentLink {
  // With atId equal to toId the other end is fromId. With any other value, also undefined, it is
  // toId.
  const { id, title, docType } = documents(firm).require(atId === toId ? fromId : toId)
  return { ...link, label: docTypeLabel(docType), other: { id, title, docType } }
}

/** Numbers that the papers of one purchase quote from each other. */
const SHARED_NUMBERS = ['order_number', 'delivery_note_number', 'invoice_number']

/** Proposes the papers of the same sender that bear one of the document's numbers. */
export function proposeLinks(scope: Firm, document: StoredDocument) {
  const firm = wholeFirm(scope)
  // No status is checked here, so a rejected link counts as well and its pair isn't proposed
  // again.
  const linked = storedLinksOf(firm, document.id).flatMap(({ fromId, toId }) => [fromId, toId])
  const numbers = SHARED_NUMBERS.flatMap((key) => activeFact(document.facts, [key]) ?? [])
  const copies = copiesOf(firm, document)
  const theirs = document.senderId ? documents(firm).where('senderId', document.senderId) : []
  for (const other of new Set([...theirs.filter(counts), ...copies])) {
    // Key and text must both agree: an order_number 4711 doesn't match an invoice_number 4711. The
    // first hit in the order of SHARED_NUMBERS goes into the reason.
    const shared = numbers.find(
      ({ key, valueText }) => activeFact(other.facts, [key])?.valueText === valueText,
    )
    if (!shared || other.id === document.id || linked.includes(other.id)) continue
    const isCopy = copies.some(({ id }) => id === other.id)
    const reason = isCopy
      ? `Dieselbe Rechnung ${shared.valueText} noch einmal. Zu bezahlen ist sie nur einmal.`
      : `Beide nennen die Nummer ${shared.valueText}.`
    links(firm).add({ fromId: document.id, toId: other.id, status: 'proposed', confidence: 0.85, reason })
  }
}
