import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { ownedStorage } from '@/offline/ownedStorage'
import type { Thread } from './thread'

const kept = ownedStorage('vandrel.question', (stored) => (typeof stored === 'string' ? stored : null))

/** What stands in the composer. The device keeps it until the server has heard the question. */
export function createTypedQuestion({ messages }: Thread) {
  const typed = ref('')
  watch(sessionOwner, () => (typed.value ||= kept.read() ?? ''), { immediate: true })
  onSessionEnd(() => (typed.value = ''))

  function unheard() {
    const last = messages.value.at(-1)
    return last?.id || last?.runId ? null : last?.question
  }
  watch([typed, unheard], ([text, asked]) => {
    if (text || asked) kept.write(text || asked!)
    else kept.remove()
  })

  /** For a question that the server is about to take out: the app may be closed before the answer. */
  const keep = (question: string) => kept.write(typed.value || question)
  return { typed, keep }
}
