import { isRecord } from '@vandrel/shared'
import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { currentToken } from '@/api/client'
import { isApiError } from '@/api/errors'
import { profileApi } from '@/api/tables/profileApi'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { reportUnless } from '@/platform/failures'
import { geoPolicy } from '@/platform/position'
import { onStoredElsewhere } from '@/platform/localText'
import { getStoredJson, removeStored, setStoredJson } from '@/platform/storage'
import { transcribeOptions } from '@/platform/transcribeOptions'
import { setPlaceHint } from '../chat/placeHint'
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

/** The part of the profile that belongs to a person; the rest belongs to the device. */
type PersonalPart = Pick<LocalProfile, 'anrede' | 'startArea' | 'avatar'>

const personalPart = ({ anrede, startArea, avatar }: LocalProfile): PersonalPart => ({
  anrede,
  startArea,
  avatar,
})

/** Empty while nobody is signed in. */
const currentUserId = () => sessionOwner()?.userId ?? ''

/**
 * The stored record is the profile of whoever saved last (`userId`), with the personal parts of all `others` beside
 * it. One of an older version names nobody: it counts for the user who is signed in.
 */
function personalPartsIn(stored: unknown): Record<string, PersonalPart> {
  const { userId, others } = isRecord(stored) ? stored : {}
  const profiles = Object.entries(isRecord(others) ? others : {})
  profiles.push([typeof userId === 'string' ? userId : currentUserId(), stored])
  return Object.fromEntries(
    profiles.map(([id, profile]) => [id, personalPart(normalizeLocalProfile(profile))]),
  )
}

/** The profile of this device. It outlasts the session; photo, salutation and start area show only to their owner. */
export const useProfileStore = defineStore('profile', () => {
  const device = ref<LocalProfile>({ ...LOCAL_PROFILE_DEFAULTS })
  const personalParts = ref<Record<string, PersonalPart>>({})
  const data = computed<LocalProfile>(() => ({
    ...device.value,
    ...(personalParts.value[currentUserId()] ?? personalPart(LOCAL_PROFILE_DEFAULTS)),
  }))
  const ready = ref(false)
  let loading: Promise<void> | undefined

  function applySwitches() {
    transcribeOptions.vocab = data.value.vocab
    geoPolicy.allowed = data.value.geo
  }

  async function read() {
    const stored = await getStoredJson(STORAGE_KEY)
    device.value = normalizeLocalProfile(stored)
    personalParts.value = personalPartsIn(stored)
    applySwitches()
    return stored
  }
  onStoredElsewhere(STORAGE_KEY, read)

  async function load() {
    const stored = await read()
    ready.value = true
    // Unnamed, the record would count for the next user, too.
    if (isRecord(stored) && stored.userId === undefined) await change({})
    if (currentToken()) void followServerProfile()
  }

  /** Loads the profile once; everybody waits for the same. */
  const init = () => (loading ??= load())

  async function followServerProfile() {
    try {
      const profile = await profileApi.get()
      if (!isRecord(profile)) return
      await mirrorServerProfile({
        salutation: profile.hints?.salutation ?? profile.salutation,
        startView: profile.hints?.startView ?? profile.startView,
      })
      // It may have been switched off on another device.
      if (profile.privacy) setPlaceHint(profile.privacy.place)
    } catch (error) {
      reportUnless(error, isApiError) // this device goes on with what it knows.
    }
  }

  /** False when the device could not keep the change: it then holds for this page only. */
  async function change(values: Record<string, unknown>): Promise<boolean> {
    const userId = currentUserId()
    device.value = normalizeLocalProfile({ ...data.value, ...values, v: PROFILE_VERSION })
    personalParts.value[userId] = personalPart(device.value)
    applySwitches()
    const others = Object.entries(personalParts.value)
      .filter(([id]) => id !== userId)
      .map(([id, part]) => [id, { ...part, v: PROFILE_VERSION }])
    return setStoredJson(STORAGE_KEY, {
      ...device.value,
      v: PROFILE_VERSION,
      userId,
      others: Object.fromEntries(others),
    })
  }

  async function mirrorServerProfile(server: { salutation?: string | null; startView?: string | null }) {
    await init()
    const next = normalizeLocalProfile({
      v: PROFILE_VERSION,
      anrede: server.salutation,
      startArea: server.startView,
    })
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
    device.value = { ...LOCAL_PROFILE_DEFAULTS }
    personalParts.value = {}
    await removeStored(STORAGE_KEY)
  }

  onSessionEnd(() => setPlaceHint(false)) // the next user may not want to tell where they are

  void init()
  watch(sessionOwner, (owner) => owner && ready.value && void followServerProfile())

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
