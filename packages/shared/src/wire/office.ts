/** The text of a Word or Excel file, without its layout. */
export interface OfficePreviewContent {
  kind: 'docx' | 'xlsx'
  blocks: OfficeBlock[]
  note: string
}

export type OfficeBlock =
  | { t: 'h'; level: number; text: string }
  | { t: 'p'; list: boolean; runs: OfficeRun[] }
  | { t: 'table'; name?: string; rows: string[][] }

/** A piece of a paragraph: bold, italic, underlined. */
export interface OfficeRun {
  text: string
  b?: boolean
  i?: boolean
  u?: boolean
}

/** The `{{placeholders}}` of a Word file, each with the value that the server knows for it. */
export interface TemplateInfo {
  note: string
  placeholders: { key: string; value: string | null }[]
}

export interface TemplateFillRequest {
  partyId: string | null
  values: Record<string, string>
}

export interface TemplateFillResult {
  document: { id: string; title: string }
  /** The keys that stayed empty. */
  missing: string[]
}

export interface DocKindField {
  label: string
  type: 'date' | 'money' | 'number' | 'text'
}

export interface DocKindInput {
  name: string
  keywords: string[]
  fields: DocKindField[]
}

/** A kind of document that a firm has defined for itself. */
export interface DocKind extends DocKindInput {
  id: string
  folderName?: string | null
}

export interface DocKindMatch {
  kind: { name: string; folderId?: string | null; folderName?: string | null } | null
  /** The document already lies in the kind's folder. */
  inFolder: boolean
  /** The keywords that were found. */
  matched: string[]
}
