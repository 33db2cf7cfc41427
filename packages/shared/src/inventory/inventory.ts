import { dropLoneSurrogates } from '../text/wellFormedText'

export const INVENTORY_CATEGORIES = [
  { id: 'tool', label: 'Werkzeug', icon: 'screwdriver-wrench' },
  { id: 'machine', label: 'Maschine', icon: 'gear' },
  { id: 'vehicle', label: 'Fahrzeug', icon: 'truck-pickup' },
  { id: 'it', label: 'Laptop / IT', icon: 'keyboard' },
  { id: 'phone', label: 'Handy / Tablet', icon: 'mobile-screen-button' },
  { id: 'key', label: 'Schlüssel', icon: 'key' },
  { id: 'furniture', label: 'Möbel', icon: 'box-archive' },
  { id: 'other', label: 'Sonstiges', icon: 'boxes-stacked' },
] as const

export const INVENTORY_CONDITIONS = [
  { id: 'new', label: 'Neu' },
  { id: 'good', label: 'Gut' },
  { id: 'worn', label: 'Gebraucht' },
  { id: 'defect', label: 'Defekt' },
] as const

/** The papers that belong to an item. */
export const INVENTORY_ATTACHMENT_KINDS = [
  { id: 'invoice', label: 'Rechnung' },
  { id: 'manual', label: 'Anleitung' },
  { id: 'report', label: 'Prüfbericht' },
  { id: 'other', label: 'Sonstiges' },
] as const

export type InventoryCategory = (typeof INVENTORY_CATEGORIES)[number]['id']
export type InventoryCondition = (typeof INVENTORY_CONDITIONS)[number]['id']
export type InventoryAttachmentKind = (typeof INVENTORY_ATTACHMENT_KINDS)[number]['id']

export const INVENTORY_CATEGORY_LABELS = labelsById(INVENTORY_CATEGORIES)
export const INVENTORY_CONDITION_LABELS = labelsById(INVENTORY_CONDITIONS)

/** Whoever or whatever has an item at the moment. */
export interface InventoryHolder {
  /** `user`, `group`, `case` or `site` */
  readonly kind: string
  /** Of the person, group or project; a place has none. */
  readonly id?: string
  readonly label: string
}

/** What the label on an item says: its number, or the token of its link. */
export interface InventoryCode {
  kind: 'number' | 'token'
  value: string
}

const SHARE_PATH = '/inventar/s/'

/** "INV-0007" */
export function inventoryNumber(count: number): string {
  return `INV-${String(count).padStart(4, '0')}`
}

/** The address that the printed label of an item leads to. */
export function inventoryShareLink(token: string): string {
  return SHARE_PATH + encodeURIComponent(dropLoneSurrogates(token))
}

/** Where an item is: "im Lager", "Projekt Neubau Halle 3", or the name of the person who has it. */
export function inventoryLocationLabel(holder: InventoryHolder | null | undefined): string {
  if (!holder) return 'im Lager'
  switch (holder.kind) {
    case 'group':
      return `Gruppe ${holder.label}`
    case 'case':
      return `Projekt ${holder.label}`
    case 'site':
      return `Ort ${holder.label}`
    default:
      return holder.label
  }
}

/** Reads what was scanned or typed: the link of a label, a number like "inv-42", or a bare token. */
export function parseInventoryCode(text: string | null | undefined): InventoryCode | null {
  if (typeof text !== 'string') return null
  const code = text.trim()
  const token = /\/inventar\/s\/([\w-]{6,40})(?:$|[/?#])/.exec(code)?.[1] ?? /^[A-Z2-9]{12}$/.exec(code)?.[0]
  if (token) return { kind: 'token', value: token }
  const number = /^inv-?(\d{1,6})$/i.exec(code)?.[1]
  return number ? { kind: 'number', value: inventoryNumber(Number(number)) } : null
}

function labelsById<Id extends string>(
  entries: readonly { readonly id: Id; readonly label: string }[],
): Readonly<Record<Id, string>> {
  return Object.fromEntries(entries.map(({ id, label }) => [id, label])) as Record<Id, string>
}
