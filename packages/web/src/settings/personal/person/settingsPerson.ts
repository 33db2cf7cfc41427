import type { ProfileChange, ServerProfile } from '@vandrel/shared/wire/profile'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { explainFailure, isAbortError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { profileApi } from '@/api/tables/profileApi'
import { latest } from '@/platform/latest'
import { setPlaceHint } from '@/stores/chat/placeHint'
import { useProfileStore } from '@/stores/account/profile'

/** What the server knows about the signed-in person in this space. */
export const useSettingsPersonStore = defineStore('settings-person', () => {
  const data = shallowRef<ServerProfile | null>(null)
  const loading = ref(false)
  const error = ref<string | null>(null)
  const saving = ref(false)
  const loads = latest()

  /** This device follows the profile: in how it speaks, where it starts, and whether questions tell their place. */
  function apply(profile: ServerProfile) {
    data.value = profile
    void useProfileStore().mirrorServerProfile({
      salutation: profile.hints?.salutation ?? profile.salutation,
      startView: profile.hints?.startView ?? profile.startView,
    })
    if (profile.privacy) setPlaceHint(profile.privacy.place)
  }

  /** A failure stays in `error`, and the profile as it was. */
  async function load() {
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      const profile = await profileApi.get(run.signal)
      if (run.isCurrent()) apply(profile)
    } catch (failure) {
      if (run.isCurrent() && !isAbortError(failure)) error.value = explainFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
    return data.value
  }

  async function update(patch: ProfileChange) {
    saving.value = true
    try {
      const profile = await profileApi.update(patch)
      loads.cancel() // a load that began earlier may answer with the profile of before
      loading.value = false
      apply(profile)
      return profile
    } finally {
      saving.value = false
    }
  }

  // What is deleted must not stay on the screen when the load after it fails.

  async function forgetLearned(filter: { all?: boolean } = {}) {
    const answer = await profileApi.forgetLearned(filter)
    if (data.value?.learned) {
      const { total, items } = data.value.learned
      const left = filter.all ? [] : items.filter(({ byYou }) => !byYou)
      data.value = { ...data.value, learned: { total: Math.max(0, total - answer.deleted), items: left } }
    }
    await load()
    return answer
  }

  async function forgetStyle() {
    await profileApi.forgetStyle()
    if (data.value) data.value = { ...data.value, style: null }
    await load()
  }

  async function reset() {
    await profileApi.reset()
    data.value = null
    await load()
  }

  onSessionEnd(() => {
    loads.cancel()
    data.value = error.value = null
    loading.value = false
  })

  return { data, loading, error, saving, load, update, forgetLearned, forgetStyle, reset }
})
