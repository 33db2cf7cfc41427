import type {
  InventoryAttachmentKind,
  InventoryCategory,
  InventoryCondition,
  InventoryHolder,
} from '../inventory/inventory'

/** An invoice that reads like a purchase of equipment. */
export interface InventorySuggestion {
  documentId: string
  name: string
  date: string | null
  amount: number | null
}

/** What people enter about an item. Days are ISO dates. */
export interface InventoryDetails {
  name: string
  kind: InventoryCategory
  serial: string
  /** Where it lies while nobody has it. */
  location: string
  purchaseDate: string | null
  purchasePrice: number | null
  warrantyUntil: string | null
  leasingUntil: string | null
}

/** A new item; only the name is needed. */
export interface InventoryDraft extends Partial<InventoryDetails> {
  name: string
  /** The invoice that the item is linked to. */
  fromDocumentId?: string | null
}

export interface InventoryCheck {
  id: string
  /** "UVV", "Wartung" */
  checkKind: string
  lastChecked: string | null
  nextDue: string | null
  overdue: boolean
}

export interface InventoryMove {
  id: string
  /** `handover`: from one holder to the next, without a stop in the store. */
  kind: 'out' | 'handover' | 'back' | 'created' | 'retired'
  /** Who received it; for `back` who returned it. */
  holder: InventoryHolder | null
  note: string | null
  onDate: string
  hasSignature: boolean
}

export interface InventoryDocumentLink {
  documentId: string
  title: string
  role: InventoryAttachmentKind
}

/** An item as lists show it. */
export interface InventoryRow extends InventoryDetails {
  id: string
  /** "INV-0007" */
  number: string
  condition: InventoryCondition
  /** Null while it is in the store. */
  holder: InventoryHolder | null
  holderSince: string | null
  status: 'active' | 'retired'
  /** The secret part of the link on its label. */
  qrToken: string
  /** When the next of its checks is due. */
  nextDue: string | null
}

export interface InventoryItem extends InventoryRow {
  notes: string
  photoDocumentId: string | null
  checks: InventoryCheck[]
  documents: InventoryDocumentLink[]
  moves: InventoryMove[]
  canEdit: boolean
}

export interface InventoryListPage {
  items: InventoryRow[]
  /** Whether the caller may create items. */
  canEdit: boolean
  nextOffset?: number | null
  total?: number
}

export interface InventoryQuery {
  q?: string
  /** Only what the caller has. */
  mine?: boolean
  status?: 'active' | 'retired' | 'all'
  /** Without one, everything comes in one answer. */
  limit?: number
  offset?: number
}

export interface InventoryHolderChoices {
  people: { id: string; name: string }[]
  groups: { id: string; name: string }[]
  cases: { id: string; name: string }[]
}

/** Who gets an item: somebody the server knows, or a place as typed. */
export type InventoryReceiver =
  { kind: 'user' | 'group' | 'case'; id: string } | { kind: 'site'; label: string }

export interface InventoryHandOut {
  holder: InventoryReceiver
  onDate: string
  /** A PNG data URL, or a typed name. */
  signature: string | null
  signerName: string | null
  note: string | null
}

export interface InventoryReturn {
  onDate: string
  condition: InventoryCondition
  signature: string | null
  note: string | null
}

export type InventoryChanges = Partial<
  InventoryDetails & {
    condition: InventoryCondition
    notes: string
    status: 'retired'
    photoDocumentId: string
  }
>

export interface InventoryCheckEntry {
  checkKind: string
  checkedOn: string
  /** Null for the usual interval. */
  nextDue: string | null
  result: string | null
}
