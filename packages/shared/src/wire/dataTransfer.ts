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
