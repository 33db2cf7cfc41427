export type AllowanceState = 'ok' | 'warn' | 'soft_exceeded'

/** Why a question can't have the complex tier. */
export type ComplexBlock = 'person' | 'limit' | 'provider'

/** What the signed-in person may still ask this month. */
export interface AiQuota {
  /** Without a limit of their own, a person draws on the firm's requests. */
  person: { spentEur: number; limitEur: number | null; percent: number | null; state: AllowanceState }
  company: { percent: number | null; state: AllowanceState }
  warnPercent: number
  resetsAt: string
  /** Set while answers are blocked for the person. */
  blockedBy: string | null
  message: string | null
  note: string
  /** The names of those who decide requests for more. */
  admins: string[]
  canRequestMore: boolean
  openRequestId: string | null
  fast: { label: string; estimateEurPerAnswer: number }
  complex: {
    label: string
    estimateEurPerAnswer: number
    allowed: boolean
    blockedReason: ComplexBlock | null
  }
  showAnswerCost: boolean
}

/** What one answer has cost. */
export interface AnswerUsage {
  model: string
  modelLabel: string
  tier: string
  calls: number
  costEur: number
  /** Set when the fast tier answered in place of the complex one. */
  downgraded?: ComplexBlock
}
