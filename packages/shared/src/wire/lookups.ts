export type LookupListKey = 'lieferanten' | 'kostenstellen'

/** A list in which the assistant looks things up when it files. */
export interface LookupList {
  key: LookupListKey
  name: string
  /** How many entries it holds. */
  count: number
  /** The columns of folders that take their values from it. */
  bindings: { folderId: string; fieldKey: string; folderName: string; fieldLabel: string }[]
}

export type LookupKeyStatus = 'proposed' | 'confirmed' | 'suspicious' | 'rejected' | 'retired'

/** What a supplier is recognised by. */
export interface LookupKey {
  kind: string
  value: string
  status: LookupKeyStatus
}

export interface LookupEntry {
  id: string
  label: string
  /** A supplier's creditor number, or the number of a cost centre. */
  code?: string | null
  keys: LookupKey[]
}

export interface LookupEntryPage {
  items: LookupEntry[]
  /** May be more than were sent. */
  total: number
}

export type LookupRowState = 'new' | 'changed' | 'unchanged' | 'conflict' | 'invalid'

export interface LookupImportRow {
  /** Its line in the file. */
  line: number
  state: LookupRowState
  /** By column of the import. */
  values: Record<string, string>
  note?: string
}

/** The index of the file's column for each column of the import. */
export type LookupMapping = Record<string, number>

/** What an import would change. The server keeps it under `importId` until it is confirmed. */
export interface LookupImportPreview {
  importId: string
  /** The file's own column names. */
  columns: string[]
  mapping: LookupMapping
  counts: Record<LookupRowState, number> & { duplicates: number }
  sample: LookupImportRow[]
  problems: LookupImportRow[]
}

export interface LookupImportResult {
  created: number
  updated: number
  skipped: number
}
