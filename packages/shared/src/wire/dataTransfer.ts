/** One export of the firm's whole archive. */
export interface ExportRun {
  id: string
  /** `queued`, `running`, `done` or `failed`; any other value counts as expired. */
  status: string
  fileCount: number
  totalBytes: number
  /** End of the download link's validity. */
  expiresAt: string | null
  expired: boolean
  error: string | null
}

/** One import of an old archive. */
export interface ImportRun {
  id: string
  /** `staging` (nothing is filed yet), `queued`, `running` or `done`; any other value ends the run. */
  status: string
  total: number
  duplicates: number
  skipped: { path: string; reason: string }[]
  /** The root's children are the top folders. */
  tree: ImportTreeNode
  processed: number
  filed: number
  failed: number
}

export interface ImportTreeNode {
  name: string
  /** Segments joined by "/"; the key of `ImportOptions.mapping`. */
  path: string
  total: number
  duplicates: number
  children: ImportTreeNode[]
}

export interface ImportOptions {
  /** Path in the import's tree to the id of the target folder. */
  mapping: Record<string, string>
  skipDuplicates: boolean
}

export interface IntakeStatus {
  /** `scan` when incoming files are checked for viruses. */
  mode: string
  summary: string
}

/** Folders that would suit the files of an import. */
export interface FolderProposal {
  /** How many files the server looked at. */
  sampled: number
  folders: {
    name: string
    docType: string | null
    count: number
    /** The archive has it already. */
    exists: boolean
    children: { name: string; count: number }[]
  }[]
}

export interface ChosenFolder {
  name: string
  docType: string | null
  children: string[]
}

export type ImportIndexField =
  'file' | 'title' | 'docType' | 'date' | 'sender' | 'amount' | 'tags' | 'folder' | 'ignore'

/** What it would take to import a run the cheap way: searchable at once, read by the AI later. */
export interface MassImportPlan {
  files: number
  pages: number
  pdfs: number
  /** PDFs that carry text. */
  withText: number
  imageOnly: number
  years: { year: number; count: number }[]
  estimate: {
    aiDocs: number
    eur: number
    /** What reading at once would cost. */
    eurImmediate: number
    /** Until everything is searchable. */
    hoursStage1: number
    nights: number
    /** Because of the monthly limit. */
    months: number
    note: string
  }
  storage: { ok: boolean; neededBytes: number; freeBytes: number | null }
  /** A table among the files that describes the others. */
  index?: {
    name: string
    rows: number
    matched: number
    columns: string[]
    mapping: Record<string, ImportIndexField>
  } | null
}

export interface MassImportOptions extends ImportOptions {
  /** Null: only the monthly limit holds. */
  budgetEur: number | null
  nightly: boolean
  indexMapping?: Record<string, ImportIndexField>
}

export interface MassImportStatus {
  paused: boolean
  nightly: boolean
  ai: { done: number; pending: number; submitted: number }
  budgetEur: number | null
  spentEur: number
}

/** Empty lists stand for all scans of the import. */
export interface OcrSelection {
  years: number[]
  folderIds: string[]
}

export interface OcrEstimate {
  years: { year: number | null; documents: number }[]
  folders: { id: string | null; name: string; documents: number }[]
  documents: number
  pages: number
  estEur: number | null
}
