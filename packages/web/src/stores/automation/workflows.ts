import { clipText, type WorkflowDefinition } from '@vandrel/shared'
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { optimistic } from '@/api/optimistic'
import { api } from '@/api/tables/api'
import { listLoad } from '../listLoad'

export const DESCRIPTION_MAX = 1000
export const CHANGED_MEANWHILE = 'Jemand hat diesen Ablauf inzwischen geändert. Bitte prüf ihn noch einmal.'

/** The firm's workflows. Only loading keeps its failure; the others reach whoever asked. */
export const useWorkflowsStore = defineStore('workflows', () => {
  const items = ref<Workflow[]>([])
  const generations = ref(0)
  const generating = computed(() => generations.value > 0)

  const { loading, loaded, error, load, outdate } = listLoad(
    (signal) => api.workflows.list(signal),
    (answer) => (items.value = answer),
    () => (items.value = []),
  )

  /** Shows a workflow as the server has answered it: in its place, or first when it is new. */
  function keep(saved: Workflow) {
    outdate()
    const isKnown = items.value.some(({ id }) => id === saved.id)
    items.value = isKnown
      ? items.value.map((workflow) => (workflow.id === saved.id ? saved : workflow))
      : [saved, ...items.value]
    return saved
  }

  async function setEnabled(id: string, enabled: boolean) {
    outdate() // a list on its way would put the switch back
    const find = () => items.value.find((workflow) => workflow.id === id)
    const shown = find()
    const saved = await optimistic(
      (set) => shown && set(shown, { enabled }),
      () => api.workflows.patch(id, { enabled }),
    )
    // The answer to an earlier switch must not flip a later one back.
    return !find() || find()!.enabled === enabled ? keep(saved) : saved
  }

  async function generate(prompt: string, signal?: AbortSignal) {
    generations.value += 1
    try {
      return await api.workflows.generate({ prompt: prompt.trim() }, signal)
    } finally {
      generations.value -= 1
    }
  }

  /** It begins switched off. */
  const createDraft = async (name: string, description: string, definition: WorkflowDefinition) =>
    keep(
      await api.workflows.create({
        name,
        definition,
        description: clipText(description, DESCRIPTION_MAX),
        enabled: false,
      }),
    )

  const update = async (id: string, changes: Partial<Pick<Workflow, 'name' | 'definition'>>) =>
    keep(await api.workflows.patch(id, changes))

  /** A dry run. */
  const test = (id: string, signal?: AbortSignal) => api.workflows.test(id, signal)

  return {
    items,
    loading,
    loaded,
    error,
    generating,
    load,
    keep,
    setEnabled,
    generate,
    createDraft,
    update,
    test,
  }
})
