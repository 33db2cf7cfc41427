export interface AuditEntry {
  id: string
  at: string
  label: string
  actor: string
}

export interface AuditChainCheck {
  ok: boolean
  checked: number
  /** The first entry from which the chain no longer fits. */
  brokenAt: string | number | null
}
