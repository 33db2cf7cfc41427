import { randomInt } from 'node:crypto'
import { inventoryNumber, todayIso, type InventoryHolder } from '@vandrel/shared'
import type {
  InventoryCheck,
  InventoryDetails,
  InventoryDocumentLink,
  InventoryItem,
  InventoryMove,
  InventoryRow,
} from '@vandrel/shared/wire/inventory'
import { cases } from '../cases/cases'
import { firmTable, staff, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { documents } from '../documents/documents'

interface StoredMove extends Omit<InventoryMove, 'hasSignature'> {
  /** A PNG data URL, or a typed name. */
  signature: string | null
  signerName: string | null
}

export interface StoredItem extends Omit<InventoryRow, 'nextDue'>, Pick<InventoryItem, 'notes'> {
  photoDocumentId: string | null
  checks: Omit<InventoryCheck, 'overdue'>[]
  documents: Pick<InventoryDocumentLink, 'documentId' | 'role'>[]
  /** In the order in which they were entered. */
  moves: StoredMove[]
  /** The deadlines that stand for its checks, warranty and leasing, by their title. */
  deadlineIds: Record<string, string>
}

export const items = firmTable<StoredItem>('inventory', {
  missing: 'Diesen Gegenstand gibt es nicht.',
  visibleTo: staff,
})

export const mayEdit = ({ role }: Session) => role !== 'guest'

/** No letter or digit that could be taken for another one. */
const TOKEN_SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const newToken = () => Array.from({ length: 12 }, () => TOKEN_SIGNS[randomInt(TOKEN_SIGNS.length)]).join('')

export const newMove = (
  kind: StoredMove['kind'],
  onDate: string,
  details: Partial<StoredMove> = {},
): StoredMove => ({
  id: crypto.randomUUID(),
  kind,
  onDate,
  holder: null,
  note: null,
  signature: null,
  signerName: null,
  ...details,
})

export function addItem(firm: Firm, details: Partial<StoredItem> & Pick<StoredItem, 'name'>) {
  const highest = Math.max(
    0,
    ...items(firm)
      .list()
      .map(({ number }) => Number(number.slice(4))),
  )
  return items(firm).add({
    number: inventoryNumber(highest + 1),
    kind: 'other',
    serial: '',
    location: '',
    condition: 'good',
    notes: '',
    purchaseDate: null,
    purchasePrice: null,
    warrantyUntil: null,
    leasingUntil: null,
    holder: null,
    holderSince: null,
    status: 'active',
    qrToken: newToken(),
    photoDocumentId: null,
    checks: [],
    documents: [],
    moves: [newMove('created', todayIso())],
    deadlineIds: {},
    ...details,
  } satisfies Omit<StoredItem, 'id'> & InventoryDetails)
}

/** Without the name of a project that the person may not see. */
const shownHolder = (firm: Firm, holder: InventoryHolder | null): InventoryHolder | null =>
  holder?.kind === 'case' && !cases(firm).get(holder.id)
    ? { kind: 'case', label: '(nicht sichtbar)' }
    : holder

/** Who gets it, as a change of the item. */
export function handed(item: StoredItem, onDate: string, details: Partial<StoredMove>): Partial<StoredItem> {
  const move = newMove(item.holder ? 'handover' : 'out', onDate, details)
  return { holder: move.holder, holderSince: onDate, moves: [...item.moves, move] }
}

/** Of somebody who leaves the firm, to whoever takes their place. */
export function passItem(firm: Firm, id: string, userId: string) {
  const holder = { kind: 'user', id: userId, label: accounts(firm.server).require(userId).name }
  items(firm).patch(id, handed(items(firm).require(id), todayIso(), { holder }))
}

const nextDueOf = ({ checks }: StoredItem) =>
  checks
    .flatMap(({ nextDue }) => nextDue ?? [])
    .sort()
    .at(0) ?? null

export function describeRow(firm: Firm, item: StoredItem): InventoryRow {
  const { id, number, name, kind, serial, location, condition, status, qrToken } = item
  const { purchaseDate, purchasePrice, warrantyUntil, leasingUntil, holderSince } = item
  const holder = shownHolder(firm, item.holder)
  return {
    ...{ id, number, name, kind, serial, location, condition, status, qrToken, holder, holderSince },
    ...{ purchaseDate, purchasePrice, warrantyUntil, leasingUntil },
    nextDue: nextDueOf(item),
  }
}

/** Papers that the caller may not see are not named. */
export function describeItem(session: Session, item: StoredItem): InventoryItem {
  const today = todayIso()
  const visible = documents(session)
  return {
    ...describeRow(session, item),
    notes: item.notes,
    photoDocumentId: item.photoDocumentId,
    checks: item.checks.map((check) => ({
      ...check,
      overdue: check.nextDue !== null && check.nextDue < today,
    })),
    documents: item.documents.flatMap(({ documentId, role }) => {
      const document = visible.get(documentId)
      return document && !document.trash ? { documentId, title: document.title, role } : []
    }),
    moves: latestFirst(item.moves).map(({ signature, signerName, note, ...move }) => ({
      ...move,
      holder: shownHolder(session, move.holder),
      note: [note, signerName && `unterschrieben von ${signerName}`].filter(Boolean).join(' · ') || null,
      hasSignature: signature !== null,
    })),
    canEdit: mayEdit(session),
  }
}

/** By day; of one day, what was entered last comes first. */
const latestFirst = (moves: readonly StoredMove[]) =>
  moves.toReversed().sort((one, other) => other.onDate.localeCompare(one.onDate))

/**
 * Where the item was on a day; undefined while the firm didn't have it or no longer used it. Many are entered long after
 * they were bought, on a day that nobody knows any more.
 */
export function holderOn(
  firm: Firm,
  { moves, purchaseDate }: StoredItem,
  day: string,
): InventoryHolder | null | undefined {
  const [last] = latestFirst(moves.filter(({ onDate }) => onDate <= day))
  if (!last) return !purchaseDate || purchaseDate <= day ? null : undefined
  if (last.kind === 'retired') return undefined
  return last.kind === 'back' ? null : shownHolder(firm, last.holder)
}
