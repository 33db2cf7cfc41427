import { onUnmounted, watch } from 'vue'
import { onSessionEnd } from '@/api/session'
import { useChatStore } from '@/stores/chat'
import { removeFromContext } from './contextChips'
import { addToContext, type ContextRef } from './questionContext'
import { hasAttachments } from './useAttachments'

const NOTHING = { id: '', isAdded: false }
/** The project of the conversation in which papers are attached. As they do, it outlasts the screen: taken away, it stays away. */
let offered = NOTHING
onSessionEnd(() => (offered = NOTHING))

const project = (id: string): ContextRef => ({ kind: 'project', id })

/**
 * A paper that is handed in while one talks about a project belongs there, too. Yesterday's may no longer be meant, and
 * a customer may read along in it: so it becomes part of what the question is about, where it can be seen and taken away.
 */
export function useProjectOfPapers() {
  const chat = useChatStore()
  watch(
    () => (hasAttachments() && chat.activeConversation?.caseId) || '',
    (id) => {
      if (id === offered.id) return
      if (offered.isAdded) chat.setContext(removeFromContext(chat.context, project(offered.id)))
      const isAdded = id !== '' && !chat.context?.caseId
      if (isAdded) chat.setContext(addToContext(chat.context, project(id)))
      offered = { id, isAdded }
    },
    { immediate: true },
  )
  onUnmounted(() => hasAttachments() || (offered = NOTHING))
}
