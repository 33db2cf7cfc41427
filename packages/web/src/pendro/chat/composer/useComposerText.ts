import { computed, nextTick, ref, toRef, watch, type Ref } from 'vue'
import { mentionKey, type MentionRef } from '@vandrel/shared'
import { useMentionCache } from '@/mentions/mentionCache'
import type { MentionCandidate } from '@/mentions/mentionCandidates'
import { decodeMentions, encodeMentions, mentionsIn, ownLabel } from '@/mentions/mentionText'
import { useChatStore } from '@/stores/chat'
import { findTrigger, replaceTrigger } from './composerText'

/** The text in the composer's field with its caret, the "@" or "/" being typed, and the mentions written into it. */
export function useComposerText(field: Readonly<Ref<HTMLTextAreaElement | null>>, isBusy: () => boolean) {
  const mentionCache = useMentionCache()
  const chat = useChatStore()
  const text = toRef(chat, 'typed')
  /** Null while the user is elsewhere. */
  const caret = ref<number | null>(null)
  const dismissedStart = ref<number | null>(null)

  const found = computed(() => (caret.value === null ? null : findTrigger(text.value, caret.value)))
  const trigger = computed(() => {
    if (found.value?.start === dismissedStart.value) return null
    return found.value?.kind === '/' && isBusy() ? null : found.value
  })
  watch(found, (next) => {
    if (caret.value !== null && next?.start !== dismissedStart.value) dismissedStart.value = null
  })

  function readField() {
    if (!field.value) return
    text.value = field.value.value
    caret.value = field.value.selectionStart
  }
  const readCaret = () => (caret.value = field.value?.selectionStart ?? null)
  const fieldHandlers = {
    input: readField,
    click: readCaret,
    keyup: readCaret,
    select: readCaret,
    blur: () => (caret.value = null),
  }

  const focus = () => field.value?.focus()

  function setText(next: string, place = next.length) {
    text.value = next
    caret.value = place
    focus()
    void nextTick(() => field.value?.setSelectionRange(place, place))
  }

  const dismissTrigger = () => (dismissedStart.value = trigger.value?.start ?? null)

  function removeTrigger(inserted?: string) {
    if (!trigger.value) return
    const edit = replaceTrigger(text.value, trigger.value, inserted)
    if (inserted) dismissTrigger() // the written mention would open the list again
    setText(edit.text, edit.caret)
  }

  function writeMention(thing: MentionCandidate, ref: MentionRef) {
    const label = ownLabel(thing, mentionsIn(text.value, chat.mentions))
    removeTrigger(`@${label} `)
    chat.mentions = [...chat.mentions.filter((other) => other.label !== label), { label, ref }]
  }

  /** Empties the field and gives its text as it is sent: with references in place of the mentions. */
  function takeText(): string {
    const encoded = encodeMentions(text.value.trim(), chat.mentions)
    text.value = ''
    dismissedStart.value = null
    return encoded
  }

  /** A sent text as it was typed, with names in place of references. */
  function typedText(sent: string): string {
    const known = [...mentionCache.items].filter(([, { access }]) => access)
    const written = chat.mentions.map(({ label, ref }) => [mentionKey(ref), { label }] as const)
    const typed = decodeMentions(sent, new Map<string, { label: string }>([...known, ...written]))
    chat.mentions = [...typed.picked, ...chat.mentions]
    return typed.text
  }

  /** A question that failed comes back as it was sent. */
  watch(text, (next) => next.includes('@[') && (text.value = typedText(next)), { immediate: true })

  /** Puts a text that was taken before what has been written since. */
  const putBackText = (taken: string) =>
    setText([typedText(taken), text.value.trimStart()].filter(Boolean).join('\n'))

  /** Lets a sent text be edited, in place of what is in the field. */
  const editText = (sent: string) => setText(typedText(sent))

  return {
    text,
    trigger,
    fieldHandlers,
    focus,
    setText,
    dismissTrigger,
    removeTrigger,
    writeMention,
    takeText,
    putBackText,
    editText,
  }
}
