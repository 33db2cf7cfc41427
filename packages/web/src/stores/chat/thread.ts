/*
 * Holds the state of the open conversation and the operations that change its message list. The
 * list sits in a shallowRef, which notices only a new array, so every change builds one instead of
 * altering the old. Messages leave by way of show, which frees their preview URLs first; append
 * and insertAfter only add and need no release.
 */
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { ref, shallowRef } from 'vue'
import { onSessionEnd } from '@/api/session'
import type { ThreadMessage } from './messages'

export type Thread = ReturnType<typeof createThread>

function releasePreviews({ attachments }: ThreadMessage) {
  for (const { previewUrl } of attachments) if (previewUrl) URL.revokeObjectURL(previewUrl)
}

/** The open conversation. Its list is replaced only when a message comes or goes. */
export function createThread() {
  /** Null while a new conversation has not been answered. */
  const activeId = ref<string | null>(null)
  const messages = shallowRef<ThreadMessage[]>([])
  const opening = ref(false)
  const openError = ref<string | null>(null)
  /** The chat's screen is shown. */
  const viewing = ref(false)
  const context = shallowRef<ChatContext | null>(null)
  /** The profile chosen for the next new conversation. */
  const pendroId = ref<string | null>(null)

  function show(next: ThreadMessage[]) {
    // Staying is judged by identity, not by key: a copy of a message counts as a new one, and the
    // preview URLs of the old object are revoked.
    const staying = new Set(next)
    messages.value.filter((message) => !staying.has(message)).forEach(releasePreviews)
    messages.value = next
  }

  const find = (key: string) => messages.value.find((message) => message.key === key)
  const has = (message: ThreadMessage) => messages.value.includes(message)

  function append(...added: ThreadMessage[]) {
    if (added.length > 0) messages.value = [...messages.value, ...added]
  }

  function insertAfter(anchor: ThreadMessage, added: ThreadMessage) {
    // When the anchor is no longer listed, the added message is left out.
    messages.value = messages.value.flatMap((message) => (message === anchor ? [anchor, added] : [message]))
  }

  function removeWhere(test: (message: ThreadMessage) => boolean) {
    // Tests first, so that a call that matches nothing leaves the array, and whatever watches it,
    // alone.
    if (messages.value.some(test)) show(messages.value.filter((message) => !test(message)))
  }

  function setContext(next: ChatContext | null) {
    // A context that names nothing counts as none: { documentIds: [] } becomes null.
    context.value = next?.documentIds?.length || next?.folderId || next?.caseId ? next : null
  }

  /** Leaves the conversation for a new one. */
  function reset(waiting: ThreadMessage[] = []) {
    activeId.value = openError.value = context.value = pendroId.value = null
    opening.value = false
    show(waiting)
  }

  onSessionEnd(reset)

  return {
    activeId,
    messages,
    opening,
    openError,
    viewing,
    context,
    pendroId,
    show,
    find,
    has,
    append,
    insertAfter,
    removeWhere,
    setContext,
    reset,
  }
}
