import type { MentionKind } from '@vandrel/shared'
import { computed, nextTick, ref, shallowRef, type Ref } from 'vue'
import { primeMention } from './mentionCache'
import type { MentionCandidate } from './mentionCandidates'
import {
  encodeMentions,
  findMentionTrigger,
  insertMention,
  mentionsIn,
  ownLabel,
  type MentionTrigger,
  type PickedMention,
} from './mentionText'
import { useMentionSearch, type MentionSearchOptions } from './useMentionSearch'

export interface MentionInputOptions extends Omit<MentionSearchOptions, 'query'> {
  trigger?: (text: string, caret: number) => MentionTrigger | null
  /** Called when the assistant was picked. */
  onSpecial?: (candidate: MentionCandidate) => void
  /** Of a host that keeps them with its text. */
  picked?: Ref<readonly PickedMention[]>
  /** Kinds whose names stay plain text. */
  plainKinds?: readonly MentionCandidate['kind'][]
}

/** Lets the user mention things in a plain text field, which stays readable while they write. */
export function useMentionInput(
  field: Readonly<Ref<HTMLInputElement | HTMLTextAreaElement | null | undefined>>,
  text: Ref<string>,
  {
    trigger = findMentionTrigger,
    onSpecial,
    picked = ref([]),
    plainKinds = [],
    ...searchOptions
  }: MentionInputOptions = {},
) {
  const at = shallowRef<MentionTrigger | null>(null)
  const query = computed(() => at.value?.query ?? null)
  const search = useMentionSearch({ ...searchOptions, query })

  /** Where the query ends: the arrow keys may have moved the caret since. */
  let end = 0

  /** Called by the host on every input and click in the field. */
  function update() {
    const element = field.value
    if (!element) return
    text.value = element.value // `v-model` waits until a phone's keyboard has composed the word
    end = element.selectionStart ?? text.value.length
    at.value = trigger(text.value, end)
  }

  function close() {
    at.value = null
  }

  async function pick(candidate: MentionCandidate) {
    const { kind, id, item } = candidate
    const label = ownLabel(candidate, mentionsIn(text.value, picked.value))
    if (!at.value || !field.value) return
    const written = insertMention(text.value, at.value, end, label)
    text.value = written.text
    if (kind === 'pendro') {
      onSpecial?.(candidate)
    } else if (!plainKinds.includes(kind)) {
      const others = picked.value.filter((other) => other.label !== label)
      picked.value = [...others, { label, ref: { kind: kind satisfies MentionKind, id } }]
      if (item) primeMention(item)
    }
    close()
    await nextTick()
    const element = field.value
    if (!element) return
    if (element.value !== written.text) element.value = written.text
    element.focus()
    element.setSelectionRange(written.caret, written.caret)
  }

  return {
    ...search,
    at,
    picked,
    update,
    close,
    pick,
    onKey: (event: KeyboardEvent) => search.onKey(event, (candidate) => void pick(candidate), close),
    /** The text to send. */
    encoded: (plain = text.value) => encodeMentions(plain, picked.value),
    /** After sending. */
    reset() {
      picked.value = []
      close()
    },
  }
}
