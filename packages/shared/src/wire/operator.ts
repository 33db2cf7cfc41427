/** Who runs the server, as its legal pages name them. */
export interface OperatorDetails {
  company: string
  legalForm: string
  street: string
  zip: string
  city: string
  representative: string
  email: string
  phone: string
  register: string
  vatId: string
  dpo: string
  hosting: string
  mailProvider: string
  court: string
}

export interface BackupStatus {
  /** Backups are current. */
  ok: boolean
  text: string
  target: string
  lastOk: { at: string; bytes: number; rows: number; objects: number } | null
  kept: number | string
  retention: string
  lastFailed: { at: string; error: string } | null
  /** Without a key no backup can be started. */
  keyConfigured: boolean
}

export interface HealthCheck {
  id: string
  label: string
  text: string
  state: 'ok' | 'warn' | 'fail'
}

/** Equal errors of the server, counted. */
export interface ServerErrorGroup {
  fingerprint: string
  count: number
  message: string
  source: string
  route: string | null
  lastSeen: string
  resolved: boolean
}

export interface LegalText {
  id: string
  title: string
  /** Where it is published. */
  path: string
  version: number | string
  /** A lawyer has looked at it, and it shows without the note that it is a draft. */
  confirmed: boolean
  confirmedAt: string | null
}

export interface OperatorStatus {
  backup: BackupStatus
  health: { at: string; checks: HealthCheck[] }
  /** The public demo firm. */
  demo: { enabled: boolean; ready: boolean; resetAt: string | null }
  errors: ServerErrorGroup[]
  legal: LegalText[]
  operator: Partial<OperatorDetails>
  /** The details that the legal pages still need, in German. */
  missing: string[]
}

export interface DevHandbook {
  /** The whole document. */
  html: string
  builtAt: string
  pages: number
}
