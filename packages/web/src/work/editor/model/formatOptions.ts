/*
 * Lists the choices for formatting text, zooming and editing tables as plain data, with labels in
 * German. Code tells the entries apart by their ids, whose types are either derived from a list or
 * checked against it, so a misspelled id or icon doesn't compile.
 */
import type { TextAlignment } from '@vandrel/shared'
import type { EDITOR_ICONS } from '@/design/icons/editorIcons'

/**
 * Only the type is imported, so this module doesn't load the icons at runtime.
 */
export type EditorIconKey = keyof typeof EDITOR_ICONS

/**
 * `as const` keeps the ids literal, and BlockStyle is read from them: an entry added here widens
 * that type by itself.
 */
export const BLOCK_STYLES = [
  { id: 'p', label: 'Normaler Text' },
  { id: 'h1', label: 'Überschrift 1' },
  { id: 'h2', label: 'Überschrift 2' },
  { id: 'h3', label: 'Überschrift 3' },
] as const

export type BlockStyle = (typeof BLOCK_STYLES)[number]['id']

/** In points. */
export const FONT_SIZES: readonly number[] = [8, 9, 10, 10.5, 11, 12, 14, 16, 18, 20, 24, 30, 36]

/** The size of text without a size of its own. */
export const DEFAULT_FONT_SIZE = 10.5

// These colours are stored in documents and printed, so they follow no theme.
export const TEXT_COLORS: readonly string[] = [
  '#16181d',
  '#3f434d',
  '#636875',
  '#8b909b',
  '#be123c',
  '#e11d48',
  '#7a5b00',
  '#8a6800',
  '#006f6f',
  '#1d4ed8',
  '#4f46e5',
  '#6d28d9',
  '#a21caf',
  '#be185d',
]

/** A highlight without a colour counts as the first. */
export const HIGHLIGHT_COLORS: readonly string[] = [
  '#ffd23f',
  '#ffeca6',
  '#fde8ee',
  '#fbcfe8',
  '#ecebff',
  '#ddd6fe',
  '#dbeafe',
  '#ddf5f5',
  '#e4e6eb',
]

/** Percent, or as wide as there is room. */
export type Zoom = 'fit' | number

/**
 * 'fit' stands among the numbers, so a step has to be told apart by its type before anyone reckons
 * with it.
 */
export const ZOOM_STEPS: readonly Zoom[] = ['fit', 50, 75, 90, 100, 125, 150, 200]

/**
 * `satisfies` checks ids and icons without widening them. The shortcuts in the tooltips are mere
 * text and bind no key.
 */
export const ALIGN_OPTIONS = [
  { id: 'left', label: 'Links', tooltip: 'Linksbündig (Strg+Umschalt+L)', icon: 'alignLeft' },
  { id: 'center', label: 'Zentriert', tooltip: 'Zentriert (Strg+Umschalt+E)', icon: 'alignCenter' },
  { id: 'right', label: 'Rechts', tooltip: 'Rechtsbündig (Strg+Umschalt+R)', icon: 'alignRight' },
  { id: 'justify', label: 'Blocksatz', tooltip: 'Blocksatz (Strg+Umschalt+J)', icon: 'alignJustify' },
] as const satisfies readonly { id: TextAlignment; label: string; tooltip: string; icon: EditorIconKey }[]

export type TableActionId =
  | 'rowBefore'
  | 'rowAfter'
  | 'colBefore'
  | 'colAfter'
  | 'deleteRow'
  | 'deleteCol'
  | 'toggleHeader'
  | 'deleteTable'

export interface TableAction {
  id: TableActionId
  label: string
  icon: EditorIconKey
  /**
   * Of the actions below only deleteTable sets it; deleting a row or a column doesn't.
   */
  danger?: boolean
}

/**
 * The type checks the entries but not that the list is complete: an id added to TableActionId can
 * be missing here without an error.
 */
export const TABLE_ACTIONS: readonly TableAction[] = [
  { id: 'rowBefore', label: 'Zeile darüber einfügen', icon: 'arrowUp' },
  { id: 'rowAfter', label: 'Zeile darunter einfügen', icon: 'arrowDown' },
  { id: 'colBefore', label: 'Spalte links einfügen', icon: 'arrowLeft' },
  { id: 'colAfter', label: 'Spalte rechts einfügen', icon: 'arrowRight' },
  { id: 'deleteRow', label: 'Zeile löschen', icon: 'gripLines' },
  { id: 'deleteCol', label: 'Spalte löschen', icon: 'gripLinesVertical' },
  { id: 'toggleHeader', label: 'Kopfzeile an/aus', icon: 'heading' },
  { id: 'deleteTable', label: 'Tabelle löschen', icon: 'trash', danger: true },
]
