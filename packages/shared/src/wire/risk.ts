export type RiskLevel = 'none' | 'low' | 'medium' | 'high'

/** A warning sign that a fixed rule has found. */
export interface RiskSignal {
  code: string
  label: string
  detail: string
  /** Why this is a warning sign. */
  why: string
  source?: { page?: number; quote?: string }
}

/** Whether it is safe to pay a document. */
export interface RiskCheck {
  documentId: string
  title: string
  level: RiskLevel
  /** `reported` blocks the payment. Absent counts as `open`. */
  status?: 'open' | 'reported' | 'resolved'
  signals: RiskSignal[]
}
