import {
  clipText,
  summarizeDryRun,
  type DryRunSummary,
  type WorkflowDefinition,
  type WorkflowStep,
} from '@vandrel/shared'
import type { Workflow } from '@vandrel/shared/wire/workflows'
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { api } from '@/api/tables/api'
import { useAction } from '@/design/states/useAction'
import { useUnfinished } from '@/offline/useUnfinished'
import { isSameValue } from '@/platform/changedFields'
import { latest } from '@/platform/latest'
import { loadFailure } from '@/stores/pagedLists'
import { useToast } from '@/stores/toasts'
import { CHANGED_MEANWHILE, useWorkflowsStore } from '@/stores/automation/workflows'
import { mergeSteps, replaceStep } from './stepDraft'

export const PROMPT_MAX = 2000
const PROMPT_MIN = 8

export interface WorkflowDraftState {
  /** The sentence that it was made from; it never changes. */
  readonly prompt: string
  readonly description: string
  name: string
  definition: WorkflowDefinition
  explanation: string
  /** The id under which the server keeps it, once it has been tried or switched on. */
  savedId: string | null
  savedName: string
  /** What the server holds: a refused save leaves it behind the screen. */
  savedDefinition: WorkflowDefinition | null
  test: DryRunSummary | null
}

/** Each refinement starts again from the first sentence, and carries only the latest change. */
export function refinePrompt(prompt: string, change: string, max = PROMPT_MAX): string {
  const suffix = `\nÄnderung: ${clipText(change, Math.floor(max / 2))}`
  return clipText(prompt, max - suffix.length) + suffix
}

/** Makes a workflow from one sentence. The draft lives in the section until it is first tried or switched on. */
export function useWorkflowDraft() {
  const store = useWorkflowsStore()
  const toast = useToast()

  const request = ref('')
  const error = ref<string | null>(null)
  const draft = shallowRef<WorkflowDraftState | null>(null)
  const refining = ref(false)
  const change = ref('')

  const keepNow = useUnfinished({
    place: () => 'new workflow',
    keepsDraft: true,
    // A saved draft stands in the list: built from its sentence again, it would be there twice.
    entered: () => (draft.value?.savedId ? null : request.value.trim() && request.value),
    restore: (left) => (request.value = left),
  })

  const canGenerate = computed(() => request.value.trim().length >= PROMPT_MIN && !store.generating)
  const generations = latest()

  async function generate() {
    if (!canGenerate.value) return
    const prompt = request.value.trim()
    const run = generations.start()
    error.value = null
    try {
      const { name, definition, explanation } = await store.generate(prompt, run.signal)
      if (!run.isCurrent()) return
      draft.value = shallowReactive({
        prompt,
        description: prompt,
        name,
        definition,
        explanation,
        savedId: null,
        savedName: '',
        savedDefinition: null,
        test: null,
      })
      refining.value = false
      change.value = ''
    } catch (failure) {
      if (run.isCurrent()) error.value = loadFailure(failure)
    }
  }

  async function saveOnce(target: WorkflowDraftState) {
    const { savedId, savedName, savedDefinition, definition } = target
    const name = target.name.trim()
    const saved = savedId
      ? await store.update(savedId, {
          ...(name && name !== savedName && { name }),
          ...(definition !== savedDefinition && { definition }),
        })
      : await store.createDraft(name || 'Neuer Ablauf', target.description, definition)
    target.savedId = saved.id
    target.savedName = saved.name
    if (target.definition === definition) target.definition = saved.definition
    target.savedDefinition = saved.definition
  }

  /**
   * The saved draft stands in everybody's list: the steps changed here go into it as it is now. When that can't be, or
   * there are none, the user has to see first what a colleague has made of it.
   */
  async function catchUp(target: WorkflowDraftState) {
    const { definition: now } = await api.workflows.get(target.savedId!)
    const { definition: own, savedDefinition: known } = target
    if (isSameValue(now, known) || isSameValue(now, own)) return
    const merged = mergeSteps(known!, own, now)
    Object.assign(target, { definition: merged ?? now, savedDefinition: now, test: null })
    if (!merged) throw new Error(CHANGED_MEANWHILE)
  }

  const isSaved = ({ savedId, savedName, savedDefinition, name, definition }: WorkflowDraftState) =>
    !!savedId && definition === savedDefinition && ['', savedName].includes(name.trim())

  let saving: Promise<void> = Promise.resolve()

  /** Sends what the server lacks of the draft. One save after the other, so that it is created only once. */
  async function ensureDraftSaved(target: WorkflowDraftState): Promise<string> {
    const save = async () => {
      if (target.savedId) await catchUp(target)
      if (!isSaved(target)) await saveOnce(target)
    }
    saving = saving.then(save, save)
    await saving
    keepNow() // the screen may have been left meanwhile
    return target.savedId!
  }

  const isOpen = (target: WorkflowDraftState) => draft.value === target

  const { busy: testing, run: test } = useAction(async () => {
    const target = draft.value
    if (!target) return
    const id = await ensureDraftSaved(target)
    // A step that was changed while the draft was being saved is not yet there.
    const tested = target.savedDefinition
    const result = await store.test(id)
    if (target.definition === tested) target.test = summarizeDryRun(result, tested)
  })

  const { busy: activating, run: activate } = useAction(async () => {
    const target = draft.value
    if (!target) return
    const id = await ensureDraftSaved(target)
    if (!isOpen(target)) return // discarded meanwhile
    await store.setEnabled(id, true)
    toast.success('Der Ablauf ist aktiv. Ich lege Dir weiter alles zur Bestätigung vor.')
    if (!isOpen(target)) return
    draft.value = null
    request.value = ''
  })

  const { busy: rebuilding, run: refine } = useAction(async () => {
    const target = draft.value
    if (!target || !change.value.trim()) return
    error.value = null
    const answer = await store.generate(refinePrompt(target.prompt, change.value))
    if (!isOpen(target)) return
    target.name = answer.name || target.name
    target.explanation = answer.explanation
    target.definition = answer.definition
    target.test = null
    if (target.savedId) await ensureDraftSaved(target)
    change.value = ''
    refining.value = false
  })

  async function saveStep(index: number, step: WorkflowStep) {
    const target = draft.value
    if (!target) return
    target.definition = replaceStep(target.definition, index, step)
    target.test = null
    if (target.savedId) await ensureDraftSaved(target)
  }

  /** The saved draft stands in the list, too, where its steps can be changed as well. */
  function follow({ id, definition }: Workflow) {
    const target = draft.value
    if (target?.savedId !== id) return
    target.definition = target.savedDefinition = definition
    target.test = null
  }

  const hasUnsaved = () => !!draft.value && !isSaved(draft.value)

  function discard() {
    if (draft.value?.savedId) toast.info('Der Entwurf bleibt ausgeschaltet in Deiner Liste.')
    draft.value = null
    refining.value = false
  }

  return {
    request,
    error,
    draft,
    hasUnsaved,
    refining,
    change,
    busy: computed(() => ({ test: testing.value, save: activating.value, refine: rebuilding.value })),
    canGenerate,
    generate,
    cancel: generations.cancel,
    test,
    activate,
    refine,
    saveStep,
    follow,
    discard,
  }
}
