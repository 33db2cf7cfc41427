/*
 * Keeps a profile in the device's storage and offers it as reactive values. Creating the store
 * starts init, which normalizes the stored data, applies its switches and, when there is a token,
 * asks for the user's server profile in the background. set and mirrorServerProfile save through
 * change, and like clearAll they first wait for init, so that a late load can't overwrite what
 * they did.
 */
import { isRecord } from '@vandrel/shared'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { currentToken } from '@/api/client'
import { profileApi } from '@/api/tables/profileApi'
import { currentSession } from '@/api/session'
import { geoPolicy } from '@/platform/position'
import { getStoredJson, removeStored, setStoredJson } from '@/platform/storage'
import { transcribeOptions } from '@/platform/transcribeOptions'
import {
  describeLocalProfile,
  LOCAL_PROFILE_DEFAULTS,
  normalizeLocalProfile,
  PROFILE_VERSION,
  startAreaOf,
  type LocalProfile,
} from './localProfile'

export { LEARN_TOGGLES, START_AREAS, type LocalProfile, type StartArea } from './localProfile'

const STORAGE_KEY = 'zandro.profile'

/** The profile of this device. It outlasts the session; salutation and start area follow the user's own profile. */
export const useProfileStore = defineStore('profile', () => {
  const data = ref<LocalProfile>({ ...LOCAL_PROFILE_DEFAULTS })
  const ready = ref(false)
  let loading: Promise<void> | undefined

  // transcribeOptions and geoPolicy hold plain copies that don't follow data by themselves, so
  // load and change call this after they assign it.
  function applySwitches() {
    transcribeOptions.vocab = data.value.vocab
    geoPolicy.allowed = data.value.geo
  }

  async function load() {
    data.value = normalizeLocalProfile(await getStoredJson(STORAGE_KEY))
    applySwitches()
    ready.value = true
    // This must not be awaited: followServerProfile gets to mirrorServerProfile, which waits for
    // init, and init is this very load, so both would wait forever.
    if (currentToken()) void followServerProfile()
  }

  /** Loads the profile once; everybody waits for the same. */
  const init = () => (loading ??= load())

  async function followServerProfile() {
    // Noted before the request, because an answer that arrives in another session belongs to the
    // former user and is dropped.
    const session = currentSession()
    try {
      const profile = await profileApi.get()
      if (session !== currentSession() || !isRecord(profile)) return
      await mirrorServerProfile({
        salutation: profile.hints?.salutation ?? profile.salutation,
        startView: profile.hints?.startView ?? profile.startView,
      })
    } catch {
      // This device goes on with what it knows.
    }
  }

  /** False when the device could not keep the change: it then holds for this page only. */
  async function change(values: Record<string, unknown>): Promise<boolean> {
    // The version comes last, so that neither the old data nor the values can bring in another
    // one.
    data.value = normalizeLocalProfile({ ...data.value, ...values, v: PROFILE_VERSION })
    applySwitches()
    return setStoredJson(STORAGE_KEY, { ...data.value, v: PROFILE_VERSION })
  }

  async function mirrorServerProfile(server: { salutation?: string | null; startView?: string | null }) {
    await init()
    const next = normalizeLocalProfile({
      v: PROFILE_VERSION,
      anrede: server.salutation,
      startArea: server.startView,
    })
    // Equal values end here without a write to storage. Only the two mirrored fields go on to
    // change, since the rest of next doesn't come from this device's data.
    if (next.anrede === data.value.anrede && next.startArea === data.value.startArea) return
    await change({ anrede: next.anrede, startArea: next.startArea })
  }

  /** A value that is not allowed gives way to the default. */
  async function set<Key extends keyof LocalProfile>(key: Key, value: LocalProfile[Key]): Promise<boolean> {
    await init()
    return change({ [key]: value })
  }

  async function clearAll() {
    await init()
    data.value = { ...LOCAL_PROFILE_DEFAULTS }
    await removeStored(STORAGE_KEY)
  }

  void init()

  return {
    data,
    ready,
    anrede: computed(() => data.value.anrede),
    view: computed(() => data.value.view),
    startArea: computed(() => data.value.startArea),
    state: computed(() => data.value.state),
    avatar: computed(() => data.value.avatar),
    startPath: computed(() => startAreaOf(data.value).path),
    init,
    set,
    mirrorServerProfile,
    describe: () => describeLocalProfile(data.value),
    clearAll,
  }
})
