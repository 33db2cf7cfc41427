/*
 * Keeps one list of workflows and recurring jobs, together with the firm-wide pause and the
 * templates. Each overview from the server enters through take, whether it answers a list load or
 * a pause or resume. A switch is shown at once and sent to the table its entry comes from, and the
 * overview is then fetched again.
 */
import type { AutomationItem, AutomationOverview, AutomationTemplate } from '@vandrel/shared/wire/automations'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { isApiError } from '@/api/errors'
import { optimistic } from '@/api/optimistic'
import { api } from '@/api/tables/api'
import { automationsApi } from '@/api/tables/automationsApi'
import { schedulesApi } from '@/api/tables/schedulesApi'
import { ignoring } from '@/platform/failures'
import { listLoad } from '../listLoad'

type Entry = Pick<AutomationItem, 'source' | 'id'>

/**
 * Gives the light to show until the server tells the real one. Switching on turns 'off' into 'ok',
 * but an 'error' stays an 'error'; switching off gives 'off' whatever stood there.
 */
const lightFor = (enabled: boolean, light: AutomationItem['light']) => {
  if (!enabled) return 'off'
  return light === 'off' ? 'ok' : light
}

/** Everything that runs by itself in the firm: workflows and recurring jobs side by side. */
export const useAutomationsStore = defineStore('automations', () => {
  const items = ref<AutomationItem[]>([])
  const paused = ref(false)
  const pausedReason = ref<string | null>(null)
  const templates = ref<AutomationTemplate[]>([])

  /** The entries that wait for the user. */
  const needsYou = computed(() => items.value.filter((item) => item.needsYou > 0 || item.light === 'error'))

  function take(overview: AutomationOverview) {
    items.value = overview.items
    paused.value = overview.paused
    pausedReason.value = overview.pausedReason
  }

  const { loading, loaded, error, load, outdate } = listLoad(
    (signal) => automationsApi.overview(signal),
    take,
    () => {
      take({ items: [], paused: false, pausedReason: null })
      templates.value = []
    },
  )

  // Marks the list as outdated before asking again, so that an answer already on its way is not
  // kept as the new state. Callers do not wait for the load.
  function reload() {
    outdate()
    void load(true)
  }

  async function loadTemplates() {
    // Only a list with entries counts as loaded: after an empty answer the next call asks again.
    if (templates.value.length > 0) return
    templates.value = (await automationsApi.templates().catch(ignoring(isApiError))) ?? []
  }

  /** Makes a workflow that is switched off. */
  async function useTemplate(template: AutomationTemplate) {
    const workflow = await automationsApi.fromTemplate(template)
    reload()
    return workflow
  }

  async function setPaused(pause: boolean) {
    const overview = await (pause ? automationsApi.pause() : automationsApi.resume())
    // A list asked for before the pause would otherwise bring the old paused state back.
    outdate()
    take(overview)
  }

  /** A workflow and a job may have the same id. */
  async function setEnabled({ source, id }: Entry, enabled: boolean) {
    // Without a listed entry there is nothing to show early, but the patch is still sent.
    const entry = items.value.find((item) => item.source === source && item.id === id)
    await optimistic(
      (set) => entry && set(entry, { enabled, light: lightFor(enabled, entry.light) }),
      (): Promise<unknown> =>
        source === 'schedule' ? schedulesApi.patch(id, { enabled }) : api.workflows.patch(id, { enabled }),
    )
    // Reached only when the patch succeeded; a refusal is thrown before it.
    reload()
  }

  return {
    items,
    paused,
    pausedReason,
    templates,
    loading,
    loaded,
    error,
    needsYou,
    load,
    loadTemplates,
    useTemplate,
    setPaused,
    setEnabled,
  }
})
