export interface PackSummary {
  id: string
  name: string
  description: string
  icon: string
  applied: boolean
  appliedAt: string | null
  [member: string]: unknown
}

export interface PackList {
  items: PackSummary[]
  /** Ids of the packs that the firm has applied. */
  applied: string[]
}
