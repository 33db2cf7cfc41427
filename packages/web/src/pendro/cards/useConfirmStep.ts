import type { ConfirmCard } from '@vandrel/shared/wire/cards'
import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import { isUnreached } from '@/api/errors'
import { chatApi } from '@/api/tables/chatApi'
import { useUnfinished } from '@/offline/useUnfinished'
import { latest } from '@/platform/latest'
import { toastError } from '@/stores/toasts'
import type { ConfirmExtra } from './context'

/** Items beyond these are neither shown nor sent. */
const MOST_ITEMS = 10

/** A step that waits for a yes, as the user has changed it so far: its inputs, its items, its new plan. */
export function useConfirmStep(card: () => ConfirmCard) {
  const replanned = shallowRef<ConfirmCard | null>(null)
  const isReplanning = ref(false)
  /** A new plan got no answer: the server may go by it already, while the card shows the former one. */
  const isUnheard = ref(false)
  const replans = latest()
  /** The inputs as the running plan was asked for: what was typed since then stays when it comes. */
  let planned: Record<string, string> | null = null
  let isAskedAgain = false
  const edits = ref<Record<string, string>>({})
  const chosenIds = ref<string[]>([])

  // The host finds the card by its id and writes the outcome into it, so those stay the host's.
  const shown = computed<ConfirmCard>(() => {
    if (!replanned.value) return card()
    const { id, status, result } = card()
    return { ...replanned.value, id, status, result: result || replanned.value.result }
  })
  const status = computed(() => card().status ?? 'pending')
  const isPending = computed(() => status.value === 'pending')
  const inputs = computed(() => (isPending.value && shown.value.inputs) || [])
  const items = computed(() => (isPending.value && shown.value.items?.slice(0, MOST_ITEMS)) || [])

  const resetEdits = () =>
    (edits.value = Object.fromEntries(
      inputs.value.map(({ key, value }) => {
        const typed = edits.value[key] ?? ''
        return [key, planned && typed !== (planned[key] ?? '') ? typed : (value ?? '')]
      }),
    ))
  const isProposed = ({ selected }: { selected?: boolean }) => selected !== false
  const resetChoice = () => (chosenIds.value = items.value.filter(isProposed).map(({ id }) => id))

  const stepKey = () => `${card().runId} ${card().stepId}`
  watch(stepKey, () => {
    replans.cancel()
    isReplanning.value = isUnheard.value = isAskedAgain = false
    replanned.value = planned = null
  })
  // By content: a host that hands the same card in anew must not tick again what the user has unticked.
  watch([stepKey, () => JSON.stringify(inputs.value)], resetEdits, { immediate: true })
  watch([stepKey, () => JSON.stringify(items.value)], resetChoice, { immediate: true })

  function changedSince(known: ConfirmCard['inputs'] = []): Record<string, string> | undefined {
    const before = new Map(known.map(({ key, value }) => [key, value ?? '']))
    const changed = inputs.value.map(({ key }) => [key, edits.value[key] ?? ''] as const)
    const sent = changed.filter(([key, value]) => isUnheard.value || value !== before.get(key))
    return sent.length ? Object.fromEntries(sent) : undefined
  }
  const changedInputs = () => changedSince(inputs.value)

  useUnfinished({
    place: () => `step ${stepKey()}`,
    keepsDraft: true,
    entered: () => changedSince(card().inputs) ?? null, // the host doesn't know the new plan
    restore(left) {
      edits.value = { ...edits.value, ...left }
      isUnheard.value = !!changedInputs() // then the card doesn't show a plan with them
    },
  })
  useUnfinished({
    place: () => `items ${stepKey()}`,
    keepsDraft: true,
    entered: () =>
      items.value.some((one) => chosenIds.value.includes(one.id) !== isProposed(one))
        ? chosenIds.value
        : null,
    restore: (left) => (chosenIds.value = left),
  })

  async function replan() {
    const changed = changedInputs()
    isAskedAgain = isReplanning.value
    if (!changed || isReplanning.value) return
    const run = replans.start()
    isReplanning.value = true
    planned = { ...edits.value }
    try {
      const answer = await chatApi.replan(shown.value.runId, { stepId: shown.value.stepId, inputs: changed })
      if (!run.isCurrent()) return
      isUnheard.value = false
      if (answer.card?.kind !== 'confirm') return
      replanned.value = answer.card as ConfirmCard
      resetEdits()
    } catch (failure) {
      if (!run.isCurrent()) return
      toastError(failure)
      isUnheard.value = isUnreached(failure)
      if (!isUnheard.value) resetEdits()
    } finally {
      if (run.isCurrent()) isReplanning.value = false
    }
    await nextTick() // the fields take this plan before the next one is asked for
    if (isAskedAgain) await replan()
  }

  /** What goes along with a yes; nothing when the step is taken as it stands. */
  function extra(): ConfirmExtra | undefined {
    const changed = changedInputs()
    const chosen = items.value.map(({ id }) => id).filter((id) => chosenIds.value.includes(id))
    if (!changed && items.value.length === 0) return undefined
    return { ...(items.value.length > 0 && { items: chosen }), ...(changed && { inputs: changed }) }
  }

  return {
    shown,
    status,
    isPending,
    inputs,
    edits,
    items,
    chosenIds,
    isReplanning,
    isReplanned: computed(() => replanned.value !== null),
    isUnheard,
    replan,
    extra,
  }
}
