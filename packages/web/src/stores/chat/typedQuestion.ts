import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { ownedStorage } from '@/offline/ownedStorage'
import type { Thread } from './thread'

const KEY = 'vandrel.question'
const kept = ownedStorage(KEY, (stored) => (typeof stored === 'string' ? stored : null))

/**
 * What stands in the composer. The device keeps it until the server has heard the question, also for the next window:
 * once sent from one, it must not wait in another.
 */
export function createTypedQuestion({ messages }: Thread) {
  const typed = ref('')
  let known = ''
  const read = () => (known = kept.read() ?? '')
  watch(sessionOwner, () => (typed.value ||= read()), { immediate: true })
  onSessionEnd(() => (typed.value = ''))
  addEventListener('storage', ({ key }) => {
    const before = known
    if (key === KEY && !read() && typed.value === before) typed.value = ''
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
  watch([typed, unheard], ([text, asked], [formerText, formerAsked]) => {
    const question = text || asked || ''
    if (question === known) return // what another window has written may have gone on there
    const isOwn = () => read() === (formerText || formerAsked)
    if (question || isOwn()) write(question) // deleted, what another window keeps would vanish from its composer
  })

  /** For a question that the server is about to take out: the app may be closed before the answer. */
  const keep = (question: string) => write(typed.value || question)
  return { typed, keep }
}
