/*
 * Pins, renames, moves and deletes conversations of the history list. The first three share
 * `save`, which changes the chat store at once, then asks the server and settles on its answer or
 * on the former value. Deleting works the other way round: the row leaves the store only after the
 * confirmed removal.
 */
import type { Conversation, ConversationPatch } from '@vandrel/shared/wire/conversations'
import { useRouter } from 'vue-router'
import { api } from '@/api/tables/api'
import { useChatStore } from '@/stores/chat'
import { conversationTitle, normalizeConversationTitle, patchConversation } from '@/stores/chat/conversations'
import { confirm } from '@/stores/confirm'
import { toastError, useToast } from '@/stores/toasts'

/** What the list does to a conversation. A change shows at once, and is taken back when the server refuses it. */
export function useConversationEdits() {
  const router = useRouter()
  const chat = useChatStore()
  const toast = useToast()

  function show(id: string, patch: ConversationPatch) {
    chat.conversations = patchConversation(chat.conversations, id, patch)
  }

  /** Touches only its own field: another change of the same conversation may be under way. */
  async function save<Field extends keyof ConversationPatch>(
    conversation: Conversation,
    field: Field,
    value: Conversation[Field],
    successText?: string,
  ) {
    const { id, [field]: former } = conversation
    // True only while the field still holds what this call wrote. If a rename to A is followed by
    // one to B before A is answered, neither A's answer nor its failure overwrites B.
    const isStillShown = () => chat.conversations.find((listed) => listed.id === id)?.[field] === value
    show(id, { [field]: value })
    try {
      const { title, pinned, caseId } = await api.conversations.patch(id, { [field]: value })
      // A missing pin becomes false and a missing project null, so the list gets definite values
      // from the answer.
      const kept = { title, pinned: !!pinned, caseId: caseId ?? null }
      if (isStillShown()) show(id, { [field]: kept[field] })
      if (successText) toast.success(successText)
    } catch (failure) {
      if (isStillShown()) show(id, { [field]: former })
      toastError(failure)
    }
  }

  const togglePin = (conversation: Conversation) => save(conversation, 'pinned', !conversation.pinned)

  async function rename(conversation: Conversation, text: string) {
    // When the normalizer gives no title, nothing is sent and the old one stays.
    const title = normalizeConversationTitle(text, conversation.title)
    if (title) await save(conversation, 'title', title)
  }

  const move = (conversation: Conversation, caseId: string | null, name: string | null) =>
    save(conversation, 'caseId', caseId, caseId ? `In „${name}“ verschoben` : 'Aus dem Projekt gelöst')

  async function remove(conversation: Conversation) {
    const isDeleted = await confirm({
      title: 'Pendro löschen?',
      text: `„${conversationTitle(conversation)}“ verschwindet aus Deinem Verlauf. Dokumente, Aufgaben und Entwürfe aus dem Gespräch bleiben erhalten.`,
      details: conversation.waiting ? ['Was darin noch auf Dein OK wartet, fällt weg.'] : [],
      confirmLabel: 'Löschen',
      cancelLabel: 'Abbrechen',
      danger: true,
      // The deletion is handed to the dialog as its action, and the steps below run only when
      // `confirm` resolves to a truthy value.
      action: () => api.conversations.remove(conversation.id),
    })
    if (!isDeleted) return
    chat.conversations = chat.conversations.filter(({ id }) => id !== conversation.id)
    toast.success('Pendro gelöscht')
    // Deleting another conversation leaves the open one alone. Deleting the open one starts a new
    // one and goes to the root page, unless the user is already there.
    if (chat.activeId !== conversation.id) return
    chat.startNew()
    if (router.currentRoute.value.path !== '/') await router.push('/')
  }

  return { togglePin, rename, move, remove }
}
