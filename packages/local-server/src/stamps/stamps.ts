import { localDayOf, todayIso } from '@vandrel/shared'
import type { DocumentStamp, StampKind } from '@vandrel/shared/wire/documentTools'
import { firmTable, type Session } from '../core/session'
import { visibleWithPaper } from '../documents/documents'
import type { StoredDocument } from '../documents/documents'

export const STAMP_LABELS: Record<StampKind, string> = {
  received: 'Eingegangen am',
  checked: 'Sachlich geprüft',
  paid: 'Bezahlt',
}

/** New stamps go down the right margin, each below the last. */
const FIRST_PLACE = { x: 0.7, y: 0.13 }
const LAST_ROW = 0.9
/** In fractions of the page's width, with which the stamps grow. */
const ROW_HEIGHT = 0.106
const A4 = { width: 210, height: 297 }

interface StoredStamp extends DocumentStamp {
  documentId: string
  /** Where its page stood at first, so that it goes with it, and comes back with an earlier version. */
  page: number
}

export const stamps = firmTable<StoredStamp>('stamps', {
  missing: 'Diesen Stempel gibt es nicht mehr.',
  visibleTo: visibleWithPaper,
})

export const canBeStamped = ({ mime }: StoredDocument) =>
  ['application/pdf', 'image/jpeg', 'image/png'].includes(mime)

/** A newer file may have more pages than the one whose pages were moved: halves tell them from those. */
export const originOf = ({ pageOrigins }: StoredDocument, page: number) =>
  pageOrigins ? (pageOrigins[page - 1] ?? page + 0.5) : page

/** A stamp whose page is gone lies on the one that has its number now, or on the last: a newer file may be shorter. */
export const describeStamp = (
  { pages, pageOrigins = [] }: StoredDocument,
  { documentId: _documentId, ...stamp }: StoredStamp,
): DocumentStamp => ({
  ...stamp,
  page: Math.min(pageOrigins.indexOf(stamp.page) + 1 || Math.floor(stamp.page), pages.length || Infinity),
})

export const stampsOf = (session: Session, document: StoredDocument): DocumentStamp[] =>
  stamps(session)
    .where('documentId', document.id)
    .map((stamp) => describeStamp(document, stamp))

export function addStamp(session: Session, document: StoredDocument, kind: StampKind) {
  const taken = stampsOf(session, document)
  const { width, height } = document.pages[0] ?? A4
  const step = (ROW_HEIGHT * width) / height
  const count = Math.ceil((LAST_ROW - FIRST_PLACE.y) / step)
  const rows = Array.from({ length: count }, (_, row) => FIRST_PLACE.y + row * step)
  const y =
    rows.find((top) => !taken.some((one) => one.x === FIRST_PLACE.x && one.y === top)) ?? FIRST_PLACE.y
  const date = localDayOf((kind === 'received' && document.receivedAt) || todayIso())
  const page = originOf(document, 1)
  const words = { label: STAMP_LABELS[kind], date, byName: session.account.name }
  return stamps(session).add({ documentId: document.id, kind, ...words, x: FIRST_PLACE.x, y, page })
}

/** Whoever corrects the day of receipt vouches for it on its stamp, too. */
export function followReceipt(session: Session, { id: documentId, receivedAt }: StoredDocument) {
  const date = localDayOf(receivedAt || todayIso())
  for (const { id, kind } of stamps(session).where('documentId', documentId))
    if (kind === 'received') stamps(session).patch(id, { date, byName: session.account.name })
}

/** Gives a part of a stack the stamps of its pages, unless the same part was made before. */
export function takeStampsAlong(
  session: Session,
  stack: StoredDocument,
  partId: string,
  pages: readonly number[],
) {
  if (stamps(session).where('documentId', partId).length > 0) return
  for (const { id: _id, ...stamp } of stampsOf(session, stack)) {
    const page = pages.indexOf(stamp.page) + 1
    if (page > 0) stamps(session).add({ ...stamp, documentId: partId, page })
  }
}
