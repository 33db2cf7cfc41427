import type { DataClass } from './documents'

export type AiProvider = 'anthropic' | 'azure' | 'mistral' | 'openai' | 'ollama' | 'none'

/** What a provider has a model for. These are not the depths that people choose in the chat. */
export type ProviderTier = 'fast' | 'smart' | 'embed' | 'transcribe' | 'ocr'

/** Model ids by slot. */
export type ProviderModels = Partial<Record<ProviderTier, string>>

/** Where documents of a class may be sent for AI work. */
export type DataRoute = 'default' | 'sovereign' | 'local'

export interface AiProviderEntry {
  id: AiProvider
  label: string
  /** The server holds what it needs to use this provider. */
  configured: boolean
  /** Any other value is a fault. */
  status: 'ready' | 'off' | (string & {})
  /** The status in technical words. */
  statusLabel: string
  /** Any other value is the firm's own network. */
  hosting: 'eu' | 'us' | 'none' | (string & {})
  tiers: ProviderTier[]
  defaults: ProviderModels
  /** What is set now. */
  models?: ProviderModels
}

export interface AiSettings {
  /** `server` while the firm has set nothing. */
  source: 'server' | 'tenant'
  /** Name of the person who set them last. */
  updatedBy: string | null
  serverProvider: AiProvider
  /** What answers now. */
  effective: { provider: AiProvider; configured: boolean }
  providers: AiProviderEntry[]
  provider: AiProvider
  models: Partial<Record<AiProvider, ProviderModels>>
  dataClasses: Record<DataClass, DataRoute>
  /** The classes that the settings offer, in their order. */
  dataClassInfo: { id: DataClass; label: string; hint: string }[]
  /** A machine in the firm's own network may answer. */
  allowLocal: boolean
  /** People may choose the depth of each answer. */
  allowModelChoice: boolean
}

/** Only what has changed; a provider's models and the data classes travel as whole maps. */
export type AiSettingsPatch = Partial<
  Pick<AiSettings, 'provider' | 'models' | 'dataClasses' | 'allowLocal' | 'allowModelChoice'>
>

export interface ModelChoice {
  id: string
  label: string
  hint: string
  available: boolean
}

/** What answers for the signed-in user. */
export interface AiModels {
  provider: AiProvider
  configured: boolean
  assistant: { label: string; model: string }
  choices: ModelChoice[]
  /** Id of a choice. */
  default: string
  allowChoice: boolean
}

export interface ConnectionTest {
  provider?: AiProvider
  tier?: 'fast' | 'smart'
}

export interface ConnectionTestResult extends Required<ConnectionTest> {
  ok: boolean
  model: string | null
  ms: number
  message: string
  /** The model's short answer. */
  reply?: string
}

export type UsagePeriod = 'today' | '7d' | '30d' | 'month' | 'year'

export interface UsageBudget {
  /** The month's name. */
  month: string
  spentUsd: number | null
  limitUsd: number
  percent: number | null
  exceeded: boolean
  message: string | null
}

export interface UsageReport {
  period: { label: string }
  budget: UsageBudget | null
  totals: {
    calls: number
    tokens: number
    inputTokens: number
    outputTokens: number
    costEur: number
    costUsd: number | null
    localCalls: number
    /** 0 or absent without a figure. */
    avgMs?: number
  }
  /** How costs are estimated. */
  note: string
  byDay: { date: string; calls: number; tokens: number; costEur: number }[]
  byPurpose: { purpose: string; label: string; calls: number; costEur: number }[]
  byModel: {
    provider: string
    model: string
    calls: number
    inputTokens: number
    outputTokens: number
    /** Null when the model has no price. */
    costEur: number | null
  }[]
  /** Filled for the scope `all`. */
  byUser: { userId?: string; name: string; calls: number; costEur: number }[]
}

/** Where a sender puts which value, so that the next paper is read without a model. */
export interface LearnedLayout {
  id: string
  senderName: string
  senderHint: string
  docTypeLabel: string
  /** How often it was read without a model, and how often that was spot-checked. */
  reads: number
  checks: number
  /** `anchor` is the text behind which the value stands. */
  fields: { label: string; anchor: string }[]
  /** With any other value it is still learning. */
  state: 'active' | (string & {})
}

export interface SavingsReport {
  month: {
    label: string
    percentWithoutAi: number
    withoutAi: number
    documents: number
    savedEur: number
    byLayout: number
  } | null
  /** Documents from mail and filing zones are read in collected batches. */
  sparMode: boolean
  batch: { pending: number; submitted: number; invalid: number }
  layouts: LearnedLayout[]
}
