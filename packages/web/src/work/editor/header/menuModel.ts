import type { EditorIconKey } from '../model/formatOptions'

export interface EditorMenuAction {
  label: string
  icon?: EditorIconKey
  /** Only a hint: pane and editor handle the keys. */
  shortcut?: string
  checked?: boolean
  disabled?: boolean
  danger?: boolean
  run: () => unknown
}

export type EditorMenuEntry = EditorMenuAction | { separator: true } | { group: string }

export interface EditorMenu {
  id: string
  label: string
  readonly entries: readonly EditorMenuEntry[]
}

export const SEPARATOR = { separator: true } as const

/** The entries are made whenever they are read. A closed menu reads none, and so costs a key press nothing. */
export const lazyMenu = (id: string, label: string, makeEntries: () => EditorMenuEntry[]): EditorMenu => ({
  id,
  label,
  get entries() {
    return makeEntries()
  },
})

export const disabledUnless = (isAllowed: boolean, entries: EditorMenuEntry[]): EditorMenuEntry[] =>
  isAllowed ? entries : entries.map((entry) => ('run' in entry ? { ...entry, disabled: true } : entry))
