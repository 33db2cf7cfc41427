/*
 * Holds the list of document actions for a narrow pane and cuts it down to what one document can
 * offer. Items of another document kind are dropped first, then those that read-only or missing
 * delete rights rule out. What remains gets a `disabled` flag, so a caller can show an item
 * without letting it run.
 */
import type { EditorDocKind } from '@vandrel/shared/wire/editor'
import type { EditorIconKey } from '../model/formatOptions'

interface MoreItem<Key = string> {
  key: Key
  label: string
  icon: EditorIconKey
  /** The only kind of document that has it. */
  kind?: EditorDocKind
  /** What becomes of it in a document that may not be changed. */
  whenReadonly?: 'disabled' | 'hidden'
  danger?: boolean
}

const MORE_ITEMS = [
  { key: 'file-pdf', label: 'In der Ablage ablegen (PDF)', icon: 'inbox', whenReadonly: 'disabled' },
  {
    key: 'file-xrechnung',
    label: 'Als E-Rechnung ablegen',
    icon: 'fileXml',
    kind: 'invoice',
    whenReadonly: 'disabled',
  },
  { key: 'mail', label: 'Als Mail-Entwurf', icon: 'mail' },
  { key: 'serial', label: 'Serienbrief', icon: 'copy', kind: 'letter', whenReadonly: 'disabled' },
  { key: 'anlagen', label: 'Mit Nachweisen ablegen', icon: 'file', kind: 'letter', whenReadonly: 'disabled' },
  { key: 'dl-pdf', label: 'PDF herunterladen', icon: 'filePdf' },
  { key: 'dl-docx', label: 'Word herunterladen', icon: 'fileWord' },
  { key: 'dl-xrechnung', label: 'E-Rechnung herunterladen', icon: 'fileXml', kind: 'invoice' },
  { key: 'comments', label: 'Kommentare', icon: 'comments' },
  { key: 'find', label: 'Suchen', icon: 'search' },
  { key: 'copy', label: 'Kopie erstellen', icon: 'copy', whenReadonly: 'disabled' },
  { key: 'delete', label: 'Löschen', icon: 'trash', whenReadonly: 'hidden', danger: true },
] as const satisfies readonly MoreItem[]

/**
 * Taken from the list itself, so a new entry widens the type, and code that handles the keys
 * exhaustively stops compiling until it knows the new one.
 */
export type MoreKey = (typeof MORE_ITEMS)[number]['key']

/** What a narrow pane offers in place of the menu bar. */
export function moreItemsFor(
  kind: EditorDocKind,
  { editable, canDelete = true, mailable }: { editable: boolean; canDelete?: boolean; mailable: boolean },
) {
  // The wider type is needed because `as const` leaves entries without `kind` or `whenReadonly`
  // lacking these fields altogether, and reading them below wouldn't compile. `MoreKey` keeps the
  // exact keys.
  const items: readonly MoreItem<MoreKey>[] = MORE_ITEMS
  // An item without a kind is compared with the document's own and so passes. Mail goes by
  // `mailable` alone: a read-only invoice can still be mailed, while its "file-pdf" stays visible
  // but disabled and its "delete" is gone.
  return items
    .filter((item) => (item.kind ?? kind) === kind && (editable || item.whenReadonly !== 'hidden'))
    .filter(({ key }) => canDelete || key !== 'delete')
    .map((item) => ({
      ...item,
      disabled: item.key === 'mail' ? !mailable : !editable && item.whenReadonly === 'disabled',
    }))
}
