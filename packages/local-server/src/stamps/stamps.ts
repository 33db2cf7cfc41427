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
const ROW_HEIGHT = 0.075
const ROWS = 11

export const stamps = firmTable<DocumentStamp & { documentId: string }>('stamps', {
  missing: 'Diesen Stempel gibt es nicht mehr.',
  visibleTo: visibleWithPaper,
})

export const canBeStamped = ({ mime }: StoredDocument) =>
  ['application/pdf', 'image/jpeg', 'image/png'].includes(mime)

/** A stamp whose page a newer version no longer has lies on the last one. */
export const stampsOf = (session: Session, { id, pages }: StoredDocument): DocumentStamp[] =>
  stamps(session)
    .where('documentId', id)
    .map(({ documentId: _documentId, ...stamp }) => ({
      ...stamp,
      page: Math.min(stamp.page, pages.length || Infinity),
    }))

export function addStamp(session: Session, document: StoredDocument, kind: StampKind) {
  const taken = stampsOf(session, document)
  const rows = Array.from({ length: ROWS }, (_, row) => FIRST_PLACE.y + row * ROW_HEIGHT)
  const y =
    rows.find((top) => !taken.some((one) => one.x === FIRST_PLACE.x && one.y === top)) ?? FIRST_PLACE.y
  const date = localDayOf((kind === 'received' && document.receivedAt) || todayIso())
  const words = { label: STAMP_LABELS[kind], date, byName: session.account.name }
  return stamps(session).add({ documentId: document.id, kind, ...words, x: FIRST_PLACE.x, y, page: 1 })
}

/** Whoever corrects the day of receipt vouches for it on its stamp, too. */
export function followReceipt(session: Session, { id: documentId, receivedAt }: StoredDocument) {
  const date = localDayOf(receivedAt || todayIso())
  for (const { id, kind } of stamps(session).where('documentId', documentId))
    if (kind === 'received') stamps(session).patch(id, { date, byName: session.account.name })
}

/** Stamps go with their pages; those of a deleted page go to the first. */
export function followPages(session: Session, documentId: string, order: readonly number[]) {
  for (const { id, page } of stamps(session).where('documentId', documentId)) {
    stamps(session).patch(id, { page: order.indexOf(page) + 1 || 1 })
  }
}

/** Gives a part of a stack the stamps of its pages, unless the same part was made before. */
export function takeStampsAlong(session: Session, stackId: string, partId: string, pages: readonly number[]) {
  if (stamps(session).where('documentId', partId).length > 0) return
  for (const { id: _id, ...stamp } of stamps(session).where('documentId', stackId)) {
    const page = pages.indexOf(stamp.page) + 1
    if (page > 0) stamps(session).add({ ...stamp, documentId: partId, page })
  }
}
