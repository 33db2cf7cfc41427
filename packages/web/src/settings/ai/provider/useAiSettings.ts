/*
 * Reads the AI models for every user and, for administrators, the firm's AI settings with a form
 * to edit them. `settings` keeps the server's last accepted answer and `form` the edited copy; the
 * patch between them says whether there is anything to save. A fresh answer never simply
 * overwrites open edits: loading and saving both run a three-way merge of what was opened, what
 * was edited and what the server has now. Models and settings are tracked by separate `latest()`
 * readers, so an answer that was overtaken is dropped.
 */
import type { AiModels, AiSettings, ProviderTier } from '@vandrel/shared/wire/ai'
import { computed, ref, shallowRef, watch } from 'vue'
import { onOvertaken } from '@/api/changes'
import { errorMessage, isAbortError, isApiError, isKnownFailure } from '@/api/errors'
import { aiSettingsApi } from '@/api/tables/aiSettingsApi'
import { confirm } from '@/stores/confirm'
import { useAction } from '@/design/states/useAction'
import { notingReplaced } from '@/design/states/useUnfinishedChanges'
import { reportUnless } from '@/platform/failures'
import { changedFields, sendChanges } from '@/platform/changedFields'
import { latest } from '@/platform/latest'
import { useSettingsStore } from '@/stores/settings'
import { useToast } from '@/stores/toasts'
import {
  aiSettingsForm,
  aiSettingsPatch,
  choicesIn,
  mergeAiSettings,
  type AiSettingsForm,
} from './aiSettingsForm'

/** What answers for the firm; administrators get a copy of its settings to edit. */
export function useAiSettings(isAdmin: () => boolean) {
  const server = useSettingsStore()
  const toast = useToast()

  const models = shallowRef<AiModels | null>(null)
  const settings = shallowRef<AiSettings | null>(null)
  const form = ref<AiSettingsForm | null>(null)
  const loading = ref(false)
  const error = ref<string | null>(null)

  const modelReads = latest()
  const settingsReads = latest()

  async function loadModels() {
    const read = modelReads.start()
    try {
      const answer = await aiSettingsApi.models(read.signal)
      if (read.isCurrent()) models.value = answer
    } catch (failure) {
      reportUnless(failure, isKnownFailure) // what was known stays
    }
  }

  const noteReplaced = notingReplaced()
  /** What was changed here, laid over the settings as they are `now`, and what is to be told once it is saved. */
  function mergeOver(now: AiSettings, opened: AiSettings, edited: AiSettingsForm) {
    // `choicesIn` brings all three forms into the same shape, so that they can be compared field
    // by field. Nothing is told here: the caller gets `tellReplaced` and decides when, and `save`
    // calls it only once the change is stored.
    const [before, entered, present] = [aiSettingsForm(opened), edited, aiSettingsForm(now)].map(choicesIn)
    return {
      merged: mergeAiSettings(opened, edited, now),
      tellReplaced: noteReplaced(before!, changedFields(before!, entered!), present!),
    }
  }

  function take(answer: AiSettings) {
    settings.value = answer
    form.value = aiSettingsForm(answer)
  }

  async function loadSettings() {
    const read = settingsReads.start()
    loading.value = true
    error.value = null
    try {
      const answer = await aiSettingsApi.get(read.signal)
      if (!read.isCurrent()) return
      // Must come before `take`, which overwrites the `settings` and `form` that the merge starts
      // from. On the first load both are null, so the fresh form stays as it is.
      const edited = settings.value && form.value && mergeOver(answer, settings.value, form.value)
      take(answer)
      if (edited) form.value = edited.merged
    } catch (failure) {
      reportUnless(failure, isKnownFailure)
      // A 403 leaves `error` empty, as does an aborted read.
      const isHidden = isApiError(failure) && failure.status === 403
      if (read.isCurrent() && !isHidden && !isAbortError(failure)) error.value = errorMessage(failure)
    } finally {
      // An overtaken read must not end the loading state of the one that replaced it.
      if (read.isCurrent()) loading.value = false
    }
  }

  function refreshAnswering() {
    void server.refreshHealth()
    void loadModels()
  }

  refreshAnswering()
  onOvertaken(refreshAnswering)
  // Somebody may turn out to be an administrator only once the list of spaces is there, or no longer be one.
  watch(
    isAdmin,
    (isNow) => {
      if (isNow) return void loadSettings()
      // Cancelled before clearing, or a late answer would bring the settings back for somebody who
      // is no longer an administrator.
      settingsReads.cancel()
      settings.value = form.value = error.value = null
      loading.value = false
    },
    { immediate: true },
  )

  onOvertaken(() => isAdmin() && loadSettings())

  const patch = computed(() =>
    settings.value && form.value ? aiSettingsPatch(settings.value, form.value) : {},
  )
  const isDirty = computed(() => Object.keys(patch.value).length > 0)

  const { busy: saving, run: save } = useAction(async () => {
    if (!isDirty.value || !settings.value || !form.value) return
    // A copy of the form at this moment. The form can be edited while the requests run, and the
    // merge after saving needs to know what was sent to tell later edits from it.
    const sent = aiSettingsForm(form.value)
    // Read afresh, so that the patch is built against what the server has now. A field that a
    // colleague changed and that was left alone here is not sent back with its old value.
    const now = await aiSettingsApi.get()
    const { merged, tellReplaced } = mergeOver(now, settings.value, sent)
    const saved = await sendChanges(now, aiSettingsPatch(now, merged), aiSettingsApi.update)
    const typed = form.value
    take(saved)
    form.value = mergeAiSettings(sent, typed, saved) // what was chosen while the server answered is the next change
    settingsReads.cancel() // its answer may be from before the change
    loading.value = false
    toast.success('Gespeichert. Neue Anfragen nutzen die Einstellung sofort.')
    tellReplaced()
    refreshAnswering()
  })

  const discard = () => settings.value && take(settings.value)

  async function reset() {
    const isReset = await confirm({
      title: 'Auf die Grundeinstellung zurück?',
      text: 'Anbieter, Modelle und Datenregeln dieser Firma werden gelöscht. Danach gilt wieder die Grundeinstellung.',
      confirmLabel: 'Ja, zurücksetzen',
      action: async () => take(await aiSettingsApi.reset()),
    })
    if (!isReset) return
    toast.success('Zurück auf der Grundeinstellung.')
    refreshAnswering()
  }

  function setModel(tier: ProviderTier, model: string) {
    const { provider, models: chosen } = form.value ?? {}
    // Replaces the provider's entry by a copy in which only this tier differs. Without a form, or
    // with the provider 'none', nothing happens.
    if (provider && chosen && provider !== 'none') chosen[provider] = { ...chosen[provider], [tier]: model }
  }

  return {
    models,
    settings,
    form,
    loading,
    error,
    isDirty,
    saving,
    loadSettings,
    save,
    discard,
    reset,
    setModel,
  }
}
