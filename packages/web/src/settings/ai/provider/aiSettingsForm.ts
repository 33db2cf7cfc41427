import { DATA_CLASSES } from '@vandrel/shared'
import type {
  AiProvider,
  AiSettings,
  AiSettingsPatch,
  ProviderModels,
  ProviderTier,
} from '@vandrel/shared/wire/ai'
import { changedFields } from '@/platform/changedFields'

export type AiSettingsForm = Required<AiSettingsPatch>
type Choices = Pick<AiSettings, keyof AiSettingsForm>

/** A copy to edit: nothing that is changed in it reaches the settings. */
export function aiSettingsForm(settings: Choices): AiSettingsForm {
  const { provider, models = {}, dataClasses, allowLocal, allowModelChoice } = settings
  return {
    provider,
    models: Object.fromEntries(Object.entries(models).map(([id, tiers]) => [id, { ...tiers }])),
    dataClasses: { ...dataClasses },
    allowLocal,
    allowModelChoice,
  }
}

/** What was changed in the form since it was opened, laid over the settings as a colleague has left them meanwhile. */
export function mergeAiSettings(opened: Choices, form: AiSettingsForm, now: AiSettings): AiSettingsForm {
  const [before, present] = [aiSettingsForm(opened), aiSettingsForm(now)]
  const merged = { ...present, ...changedFields(before, form) }
  merged.dataClasses = { ...present.dataClasses, ...changedFields(before.dataClasses, form.dataClasses) }
  merged.models = { ...present.models }
  for (const id of Object.keys(form.models) as AiProvider[]) {
    const changed = changedFields(before.models[id] ?? {}, form.models[id] ?? {})
    merged.models[id] = { ...present.models[id], ...changed }
  }
  return merged
}

/** Each choice by itself, to compare what two people have made of them. */
export function choicesIn({ models, dataClasses, ...choices }: AiSettingsForm) {
  const chosen = Object.entries(models).flatMap(([id, tiers]) =>
    Object.entries(tiers).map(([tier, model]) => [`${id} ${tier}`, model]),
  )
  return { ...choices, ...dataClasses, ...Object.fromEntries(chosen) }
}

export function cleanTierModels(models: ProviderModels = {}): ProviderModels {
  const cleaned = Object.entries(models).map(([tier, id]) => [tier, (id ?? '').trim()] as const)
  return Object.fromEntries(cleaned.filter(([, id]) => id)) as ProviderModels
}

const sameModels = (a: ProviderModels, b: ProviderModels) => {
  const tiers = Object.keys(a) as ProviderTier[]
  return tiers.length === Object.keys(b).length && tiers.every((tier) => a[tier] === b[tier])
}

/** Only what differs. A provider whose last model was cleared travels with an empty map; classes travel together. */
export function aiSettingsPatch(settings: AiSettings, form: AiSettingsForm): AiSettingsPatch {
  const patch: AiSettingsPatch = {}
  if (form.provider !== settings.provider) patch.provider = form.provider

  const former = settings.models ?? {}
  const models: AiSettings['models'] = {}
  for (const id of Object.keys({ ...former, ...form.models }) as AiProvider[]) {
    const wanted = cleanTierModels(form.models[id])
    if (!sameModels(cleanTierModels(former[id]), wanted)) models[id] = wanted
  }
  if (Object.keys(models).length > 0) patch.models = models

  if (DATA_CLASSES.some((id) => form.dataClasses[id] !== settings.dataClasses[id])) {
    patch.dataClasses = { ...form.dataClasses }
  }
  if (form.allowLocal !== settings.allowLocal) patch.allowLocal = form.allowLocal
  if (form.allowModelChoice !== settings.allowModelChoice) patch.allowModelChoice = form.allowModelChoice
  return patch
}
