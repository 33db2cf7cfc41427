import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { ownedStorage } from '@/offline/ownedStorage'
import type { Thread } from './thread'

const KEY = 'vandrel.question'
const kept = ownedStorage(KEY, (stored) => (typeof stored === 'string' ? stored : null))

/**
 * What stands in the composer, in all windows alike: once sent from one, it must not wait in another. The device keeps it
 * until the server has heard the question.
 */
export function createTypedQuestion({ messages }: Thread) {
  const typed = ref('')
  let known = ''
  const read = () => (known = kept.read() ?? '')
  watch(sessionOwner, () => (typed.value ||= read()), { immediate: true })
  onSessionEnd(() => (typed.value = ''))
  addEventListener('storage', ({ key }) => {
    if (key === KEY) typed.value = read()
  })

  function write(question: string) {
    known = question
    if (question) kept.write(question)
    else kept.remove()
  }

  function unheard() {
    const last = messages.value.at(-1)
    return last?.id || last?.runId ? null : last?.question
  }
  watch([typed, unheard], ([text, asked]) => {
    const question = text || asked || ''
    if (question !== known) write(question) // what another window has written may have gone on there
  })

  /** For a question that the server is about to take out: the app may be closed before the answer. */
  const keep = (question: string) => write(typed.value || question)
  return { typed, keep }
}
