import type { AI_WARN_PERCENTS, ComplexAccessLevel } from '../pendro/aiBudget'
import type { UserRole } from './session'

export type QuotaState = 'ok' | 'warn' | 'soft_exceeded'

/** Why the complex tier is closed: the person's allowance, the firm's budget, or the provider. */
export type ComplexBlockReason = 'person' | 'limit' | 'provider'

export interface TierOffer {
  /** The model's name. */
  label: string
  estimateEurPerAnswer: number
}

/** The signed-in person's allowance this month. */
export interface AiQuota {
  person: {
    spentEur: number
    /** Null when the person draws on the firm's requests. */
    limitEur: number | null
    percent: number | null
    state: QuotaState
  } | null
  company: { percent: number | null; state: QuotaState } | null
  /** From this share on the chat shows its meter. */
  warnPercent: number
  resetsAt: string
  /** Set while the person gets no answers. */
  blockedBy: string | null
  /** The server's own words for the state. */
  message: string | null
  note: string
  /** Names of those who decide requests for more. */
  admins: string[]
  canRequestMore: boolean
  openRequestId: string | null
  fast: TierOffer
  complex: TierOffer & { allowed: boolean; blockedReason: ComplexBlockReason | null }
  showAnswerCost: boolean
}

/** What one answer has cost. */
export interface AnswerUsage {
  model: string
  modelLabel: string
  tier: 'complex' | (string & {})
  calls: number
  costEur: number
  /** Why the fast tier answered in place of the complex one. */
  downgraded?: ComplexBlockReason | null
}

/** The rules that administrators can change. */
export interface AiBudgetRules {
  /** Null for no limit per person. */
  defaultPersonEur: number | null
  limitMode: 'soft' | 'hard'
  warnPercent: (typeof AI_WARN_PERCENTS)[number]
  complexFor: ComplexAccessLevel
  /** Large drafts take the complex tier by themselves. */
  autoComplex: boolean
  showAnswerCost: boolean
  /** The pool is split evenly among the active people. */
  splitEvenly: boolean
}

export interface AiBudgetPolicy extends AiBudgetRules {
  /** The firm's monthly requests, in euros. */
  poolEur: number
  /** `tenant` when the firm has set the value per person itself. */
  personSource: 'tenant' | (string & {})
  /** Guests don't count. */
  activePeople: number
}

export interface CompanyAiUsage {
  spentEur: number
  limitEur: number
  percent: number
  byTier: { fast: number; complex: number }
}

export interface PersonAiUsage {
  userId: string
  name: string
  role: UserRole
  answers: number
  spentEur: number
  /** Null when the person shares the firm's requests. */
  limitEur: number | null
  /** `person` when the value was set for this person; likewise `complexSource`. */
  limitSource: 'person' | (string & {})
  percent: number | null
  complexAllowed: boolean
  complexSource: 'person' | (string & {})
}

/** Null leaves each to the firm's rule. */
export interface PersonAiLimits {
  monthlyEur: number | null
  complexAllowed: boolean | null
}

export interface QuotaRequest {
  id: string
  /** Who asks. */
  name: string
  note: string
  status: 'open' | 'granted' | 'refused' | (string & {})
}

export type QuotaDecision = { grant: true; addEur: number } | { grant: false }

export interface QuotaHistoryMonth {
  /** As in "2026-03". */
  month: string
  spentEur: number
  limitEur: number | null
}

/** The firm's budget as administrators see it. */
export interface AiBudgetAdmin {
  policy: AiBudgetPolicy
  company: CompanyAiUsage | null
  people: PersonAiUsage[]
  requests: QuotaRequest[]
  history: QuotaHistoryMonth[]
  /** `usdEur` is euros per dollar. */
  rate: { usdEur: number; note: string }
  priceVersion: string
  resetsAt: string
}
