/*
 * Keeps the profiles that the settings show in step with the server. load fills the list through
 * fetchList, where only the newest run may write; save and setEnabled send a change and fold the
 * answer in with keep, so the list stays sorted with the general profile first. The end of a
 * session cancels the load and empties the lists.
 */
import type { PendroConfig, PendroTool } from '@vandrel/shared/wire/pendros'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onOvertaken } from '@/api/changes'
import { isApiError } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { onSessionEnd } from '@/api/session'
import { pendrosApi, type PendroBody } from '@/api/tables/pendrosApi'
import { changedFields, sendChanges } from '@/platform/changedFields'
import { ignoring } from '@/platform/failures'
import { latest } from '@/platform/latest'
import { loadFailure } from '../pagedLists'

/** The server makes this one for the chat's help entry; it is nothing to manage. */
const HELP_PROFILE = 'Hilfe'

/**
 * Equal flags subtract to 0, and then the German name order decides, which puts Ärzte before
 * Vermieter. toSorted returns a new array and leaves the argument as it was.
 */
const sorted = (profiles: readonly PendroConfig[]) =>
  profiles.toSorted(
    (one, other) =>
      Number(other.isDefault) - Number(one.isDefault) || one.name.localeCompare(other.name, 'de'),
  )

/**
 * A missing enabled counts as on; only an explicit false is off.
 */
const isOn = (profile: PendroConfig) => profile.enabled !== false

/** Pendro's profiles as the settings show and change them. */
export const useSettingsPendrosStore = defineStore('settings-pendros', () => {
  const items = ref<PendroConfig[]>([])
  const tools = ref<PendroTool[]>([])
  const loading = ref(false)
  const loaded = ref(false)
  const error = ref<string | null>(null)
  const saving = ref(false)

  const byId = computed(() => new Map(items.value.map((profile) => [profile.id, profile])))
  const defaultPendro = computed(
    () => items.value.find(({ isDefault }) => isDefault) ?? items.value[0] ?? null,
  )
  const knowHow = computed(() =>
    items.value.filter(({ isDefault, name }) => !isDefault && name !== HELP_PROFILE),
  )

  const loads = latest()

  async function fetchList() {
    const run = loads.start()
    loading.value = true
    error.value = null
    try {
      const answer = await pendrosApi.list(run.signal)
      // Without these checks an older answer could replace a newer list, or loading could turn
      // false while the newer run is still under way.
      if (!run.isCurrent()) return
      items.value = sorted(answer)
      loaded.value = true
    } catch (failure) {
      if (run.isCurrent()) error.value = loadFailure(failure)
    } finally {
      if (run.isCurrent()) loading.value = false
    }
  }

  async function load(force = false) {
    onOvertaken(fetchList)
    // Even a forced call starts nothing while a load is running. A failed first load leaves loaded
    // false, so the next call tries again.
    if (!loading.value && (force || !loaded.value)) await fetchList()
  }

  async function loadTools() {
    // An empty list is not remembered as an answer: the next call asks again.
    if (tools.value.length === 0) tools.value = (await pendrosApi.tools().catch(ignoring(isApiError))) ?? []
  }

  // Replaces the profile with this id or adds it. Sorting again is needed because the name or
  // isDefault may have changed.
  function keep(saved: PendroConfig) {
    items.value = sorted([...items.value.filter(({ id }) => id !== saved.id), saved])
  }

  function update(id: string, changes: Partial<PendroBody>) {
    const send = () => pendrosApi.patch(id, changes)
    const known = byId.value.get(id)
    return known ? sendChanges(known, changes, send) : send()
  }

  /** `opened` is what the form began with. */
  async function save(id: string | null, body: PendroBody, opened: object = {}) {
    saving.value = true
    try {
      const saved = await (id ? update(id, changedFields(opened, body)) : pendrosApi.create(body))
      keep(saved)
      // Another profile may have stopped being the general one. Should this load fail, the save has still worked.
      if (saved.isDefault) await fetchList()
      return saved
    } finally {
      saving.value = false
    }
  }

  /** The last switch of each profile: the answer to an earlier one must not flip it back. */
  const lastSwitch = new Map<string, symbol>()

  async function setEnabled(id: string, enabled: boolean) {
    const profile = byId.value.get(id)
    const thisSwitch = Symbol()
    lastSwitch.set(id, thisSwitch)
    const saved = await optimistic(
      (set) => profile && set(profile, { enabled }),
      () => pendrosApi.patch(id, { enabled }),
    )
    // A newer switch of the same profile has put its own symbol in the map, so this answer is
    // dropped. The second check keeps a profile that was removed meanwhile from coming back
    // through keep.
    if (lastSwitch.get(id) === thisSwitch && byId.value.has(id)) keep(saved)
  }

  async function remove(id: string) {
    // The entry leaves the list only once the server has agreed; a failure goes to the caller and
    // changes nothing here.
    await pendrosApi.remove(id)
    items.value = items.value.filter((profile) => profile.id !== id)
  }

  onSessionEnd(() => {
    loads.cancel()
    items.value = []
    tools.value = []
    loading.value = loaded.value = false
    error.value = null
  })

  return {
    items,
    tools,
    loading,
    loaded,
    error,
    saving,
    byId,
    defaultPendro,
    knowHow,
    isOn,
    load,
    loadTools,
    save,
    setEnabled,
    remove,
  }
})
