/*
 * Checks the AI settings form from copy to patch, including a merge with a colleague's changes,
 * and how providers and models are named and sorted. The form tests share one `settings` object,
 * so editing a form must not reach it.
 */
import type { AiProviderEntry, AiSettings } from '@vandrel/shared/wire/ai'
import { expect, it } from 'vitest'
import { aiSettingsForm, aiSettingsPatch, mergeAiSettings } from './aiSettingsForm'
import { claudeModelLabel, providerDisplayName, sortProviders } from './providers'

const settings = {
  provider: 'mistral',
  models: { mistral: { fast: 'klein' } },
  dataClasses: { general: 'default', finance: 'default', personnel: 'local', health: 'local' },
  allowLocal: false,
  allowModelChoice: true,
} as unknown as AiSettings

it('sends what differs, and never changes what it was copied from', () => {
  // Each edit gets a fresh form, so the cases don't build on one another.
  const patchOf = (edit: (form: ReturnType<typeof aiSettingsForm>) => void) => {
    const form = aiSettingsForm(settings)
    edit(form)
    return aiSettingsPatch(settings, form)
  }
  // Trimming `klein` and dropping the blank tier leaves the same map as before, so there is
  // nothing to send.
  expect(patchOf((form) => (form.models.mistral = { fast: ' klein ', smart: '  ' }))).toEqual({})
  // Clearing the last model sends an empty map; leaving the provider out would say that nothing
  // changed.
  expect(patchOf((form) => (form.models.mistral!.fast = ''))).toEqual({ models: { mistral: {} } })
  expect(patchOf((form) => (form.models.openai = { smart: ' groß ' }))).toEqual({
    models: { openai: { smart: 'groß' } },
  })
  expect(patchOf((form) => (form.dataClasses.finance = 'sovereign'))).toEqual({
    dataClasses: { ...settings.dataClasses, finance: 'sovereign' },
  })
  expect(settings.models.mistral).toEqual({ fast: 'klein' })
})

it('lays what was changed over what a colleague has set meanwhile', () => {
  const form = aiSettingsForm(settings)
  form.dataClasses.finance = 'sovereign'
  form.models.mistral!.smart = 'groß'
  const now: AiSettings = {
    ...settings,
    dataClasses: { ...settings.dataClasses, general: 'local' },
    models: { mistral: { fast: 'neu' }, openai: { fast: 'anders' } },
    allowLocal: true,
  }
  // The patch is taken against `now`. Only `smart` was edited, so the colleague's `neu` stays
  // beside it, and `openai` and `allowLocal` already match and aren't sent. The classes go as a
  // whole, with the colleague's `general` and the form's `finance`.
  expect(aiSettingsPatch(now, mergeAiSettings(settings, form, now))).toEqual({
    dataClasses: { ...now.dataClasses, finance: 'sovereign' },
    models: { mistral: { fast: 'neu', smart: 'groß' } },
  })
})

// A stamp of six or more digits is left out of the label. The pattern covers the whole id, so a
// prefix or an ending such as `-latest` gives null.
it.each([
  ['claude-haiku-5-5', 'Claude Haiku 5.5'],
  ['claude-opus-5', 'Claude Opus 5'],
  ['claude-sonnet-5-20260301', 'Claude Sonnet 5'],
  ['claude-sonnet-5-1-20260301', 'Claude Sonnet 5.1'],
  ['my-claude-opus-5', null],
  ['claude-opus-5-latest', null],
])('names the model %s', (id, label) => expect(claudeModelLabel(id)).toBe(label))

it('shows a model by its set id before its default, and unknown providers last', () => {
  const entry = { id: 'anthropic', label: 'x', defaults: { smart: 'claude-opus-5' } } as AiProviderEntry
  expect(providerDisplayName(entry)).toBe('Claude Opus 5')
  // A set `fast` model wins over the default `smart` one.
  expect(providerDisplayName({ ...entry, models: { fast: 'claude-haiku-5-5' } })).toBe('Claude Haiku 5.5')
  expect(providerDisplayName({ ...entry, defaults: { smart: 'eigenes' } })).toBe('Claude Haiku')
  const ids = ['neu', 'none', 'anders', 'anthropic'].map((id) => ({ id }) as AiProviderEntry)
  // `neu` and `anders` have no place of their own and keep their given order behind `none`.
  expect(sortProviders(ids).map(({ id }) => id)).toEqual(['anthropic', 'none', 'neu', 'anders'])
})
