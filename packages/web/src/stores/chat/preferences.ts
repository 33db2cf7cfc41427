/*
 * Keeps the chosen model tier, the hands-free flag and the allowance as refs for the chat.
 * loadPrefs fills the first two from storage and the voice preferences, the setters change a ref
 * at once and save it behind the user's back, and loadQuota or the end of a session may put the
 * tier back to 'fast'.
 */
import type { AiQuota } from '@vandrel/shared/wire/aiPlan'
import type { ModelTier } from '@vandrel/shared/wire/conversations'
import { computed, ref, shallowRef } from 'vue'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { aiPlanApi } from '@/api/tables/aiPlanApi'
import { ignoring, isLoadFailure } from '@/platform/failures'
import { getStoredJson, setStoredJson } from '@/platform/storage'

const KEY = 'zandro.chat.prefs'

const loadVoicePrefsModule = () => import('../speech/voicePrefs').catch(ignoring(isLoadFailure))

/** How deep Pendro thinks and whether he speaks, and the allowance that limits the depth. */
export function createPreferences(onHandsFreeOff: () => void) {
  const model = ref<ModelTier>('fast')
  const handsFree = ref(false)
  const quota = shallowRef<AiQuota | null>(null)
  let loading: Promise<void> | undefined

  /** The costly tier is chosen anew each time. */
  async function restore() {
    const stored = await getStoredJson<{ model?: unknown; handsFree?: unknown }>(KEY)
    // A stored 'complex' or an unknown value is passed over, and the tier stays as it is.
    if (stored?.model === 'smart' || stored?.model === 'local') model.value = stored.model
    const voice = await loadVoicePrefsModule()
    await voice?.loadVoicePrefs()
    // Either store can turn this on; a stored false turns nothing off.
    if (voice?.voicePrefs.handsFree || stored?.handsFree === true) handsFree.value = true
  }

  // All callers share one restore, as a second would overwrite what was chosen since.
  const loadPrefs = () => (loading ??= restore())

  /** Another tab may have chosen the rest anew. */
  const save = async (choice: { model: ModelTier } | { handsFree: boolean }) =>
    setStoredJson(KEY, { ...(await getStoredJson<object>(KEY)), ...choice })

  function setModel(tier: ModelTier) {
    model.value = tier
    void save({ model: tier })
  }

  function setHandsFree(isOn: boolean) {
    handsFree.value = isOn
    if (!isOn) onHandsFreeOff()
    void save({ handsFree: isOn })
    void loadVoicePrefsModule().then((voice) => voice?.setVoicePrefs({ handsFree: isOn }))
  }

  async function loadQuota(): Promise<AiQuota | null> {
    const loaded = await aiPlanApi.quota().catch(ignoring(isApiError))
    if (!loaded) return quota.value
    quota.value = loaded
    // Only the ref changes. A 'complex' that remains in storage does no harm, because restore
    // ignores it.
    if (model.value === 'complex' && !loaded.complex?.allowed) model.value = 'fast'
    return loaded
  }

  onSessionEnd(() => {
    quota.value = null
    if (model.value === 'complex') model.value = 'fast'
  })

  const showCost = computed(() => quota.value?.showAnswerCost ?? false)

  return { model, handsFree, quota, showCost, loadPrefs, setModel, setHandsFree, loadQuota }
}
