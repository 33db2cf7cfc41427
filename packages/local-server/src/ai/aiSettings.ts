/*
 * Keeps a firm's AI choices in one record and lays them over the defaults when they are read. Only
 * fields that were sent are stored, so one that was never set goes on following DEFAULTS. The
 * record also carries sparMode, which has its own reader and writer and never shows up among the
 * settings.
 */
import { DATA_CLASS_INFO, DATA_CLASSES } from '@vandrel/shared'
import type {
  AiProvider,
  AiProviderEntry,
  AiSettings,
  AiSettingsPatch,
  DataRoute,
  ProviderModels,
  ProviderTier,
} from '@vandrel/shared/wire/ai'
import { everybody, firmTable, type Firm, type Session } from '../core/session'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

type Choices = Required<AiSettingsPatch>

/**
 * A set updatedBy is also the sign that the firm has made its own choices; storing sparMode alone
 * leaves the source at 'server'.
 */
interface StoredSettings extends Partial<Choices> {
  id: string
  updatedBy?: string
  sparMode?: boolean
}

/** One record per firm, under the firm's id. */
const stored = firmTable<StoredSettings>('aiSettings', { visibleTo: everybody })

const TIERS: ProviderTier[] = ['fast', 'smart']
const MODEL_MAX = 120
const ROUTES: DataRoute[] = ['default', 'sovereign', 'local']

/** What a firm could use if this server held a key for it. */
const elsewhere = (id: AiProvider, label: string, hosting: string): AiProviderEntry => ({
  id,
  label,
  hosting,
  configured: false,
  status: 'off',
  statusLabel: 'auf diesem Rechner nicht eingerichtet',
  tiers: TIERS,
  defaults: {},
})

const PROVIDERS: AiProviderEntry[] = [
  elsewhere('anthropic', 'Claude (Anthropic)', 'us'),
  elsewhere('azure', 'Azure OpenAI · EU', 'eu'),
  elsewhere('mistral', 'Mistral · EU', 'eu'),
  elsewhere('openai', 'OpenAI', 'us'),
  elsewhere('ollama', 'Ollama · lokal', 'local'),
  {
    id: 'none',
    label: 'Ohne KI',
    hosting: 'none',
    configured: true,
    status: 'ready',
    statusLabel: 'feste Regeln',
    tiers: [],
    defaults: {},
  },
]
/**
 * Holds unconfigured providers too: such a choice is accepted and stored, and aiSettingsOf then
 * reports it as effective but not configured.
 */
const PROVIDER_IDS = PROVIDERS.map(({ id }) => id)

const DEFAULTS: Choices = {
  provider: 'none',
  models: {},
  dataClasses: { general: 'default', finance: 'default', personnel: 'default', health: 'default' },
  allowLocal: false,
  allowModelChoice: true,
}

export function aiSettingsOf(firm: Firm): AiSettings {
  // Takes out what is no setting, so that the rest can be spread over the defaults and into the
  // answer. Without a record nothing is left to spread and DEFAULTS hold.
  const { id: _id, updatedBy, sparMode: _mode, ...choices } = stored(firm).get(firm.tenant.id) ?? { id: '' }
  const chosen = { ...DEFAULTS, ...choices }
  return {
    ...chosen,
    source: updatedBy ? 'tenant' : 'server',
    updatedBy: updatedBy ?? null,
    serverProvider: 'none',
    effective: { provider: chosen.provider, configured: chosen.provider === 'none' },
    providers: PROVIDERS.map((entry) => ({ ...entry, models: chosen.models[entry.id] ?? {} })),
    dataClassInfo: DATA_CLASSES.map((id) => ({ id, ...DATA_CLASS_INFO[id] })),
  }
}

/**
 * Fields are read one by one and stored together at the end, so a refusal on the last of them
 * leaves the record untouched.
 */
export function changeAiSettings(session: Session, input: Input) {
  const present = aiSettingsOf(session)
  const changes: AiSettingsPatch = {}
  if (input.has('provider')) changes.provider = input.oneOf('provider', PROVIDER_IDS)
  // Merged by provider: if openai is stored and only mistral is sent, both remain.
  if (input.has('models')) changes.models = { ...present.models, ...readModels(input.part('models')) }
  if (input.has('dataClasses')) {
    const routes = input.part('dataClasses')
    // Builds an entry for each class, with the present route as the fallback for those not sent.
    // After the first change the stored map is therefore complete.
    const entries = DATA_CLASSES.map((id) => [id, routes.oneOf(id, ROUTES, present.dataClasses[id])])
    changes.dataClasses = Object.fromEntries(entries) as AiSettings['dataClasses']
  }
  if (input.has('allowLocal')) changes.allowLocal = input.flag('allowLocal')
  if (input.has('allowModelChoice')) changes.allowModelChoice = input.flag('allowModelChoice')
  keep(session, { ...changes, updatedBy: session.account.name })
}

/** A provider's map replaces the former one: an empty map clears it. */
function readModels(input: Input): AiSettings['models'] {
  // Unknown provider ids are passed over here, whereas an unknown tier is refused in readTiers.
  const sent = PROVIDER_IDS.filter((id) => input.has(id))
  return Object.fromEntries(sent.map((id) => [id, readTiers(input.part(id))]))
}

/**
 * Tiers without a model id are left out, so `{ fast: 'x' }` is stored without a smart entry.
 */
function readTiers(input: Input): ProviderModels {
  for (const tier of Object.keys(input.values)) {
    if (!TIERS.includes(tier as ProviderTier)) throw invalid('models', 'Diese Stufe gibt es hier nicht.')
  }
  const rules = { label: 'Das Modell', max: MODEL_MAX }
  return Object.fromEntries(
    TIERS.map((tier) => [tier, input.optionalText(tier, rules)]).filter(([, id]) => id),
  )
}

/** Back to the server's default. How papers are read is no part of it. */
export function resetAiSettings(firm: Firm) {
  // Read before the record is put anew without the old choices; otherwise the reset would lose how
  // papers are read.
  const { sparMode } = stored(firm).get(firm.tenant.id) ?? {}
  stored(firm).put({ id: firm.tenant.id, sparMode })
}

export const readsInBatches = (firm: Firm) => !!stored(firm).get(firm.tenant.id)?.sparMode
export const setReadsInBatches = (firm: Firm, sparMode: boolean) => keep(firm, { sparMode })

/**
 * Merges at the top level only, so callers pass nested maps whole. The id comes last, which keeps
 * the record under the firm's id whatever the changes hold.
 */
function keep(firm: Firm, changes: Partial<StoredSettings>) {
  const { id } = firm.tenant
  stored(firm).put({ ...stored(firm).get(id), ...changes, id })
}
