import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import type { Thread } from './thread'

/** What stands in the composer of this window. The device keeps it until the server has heard the question. */
export function createTypedQuestion({ messages }: Thread) {
  const typed = ref('')
  const kept = keptDrafts<string>('vandrel-typed-question')
  /** For a question that the server is about to take out, too: the app may be closed before the answer. */
  const keep = (question = '') => kept.keep([typed.value || question].filter(Boolean))

  function takeLeft() {
    void kept.takeLeft((left) => {
      if (typed.value) return left
      typed.value = left[0]!
      keep()
    })
  }
  watch(sessionOwner, (owner) => owner && takeLeft(), { immediate: true })
  onSessionEnd(() => (typed.value = ''))

  function unheard() {
    const last = messages.value.at(-1)
    return last?.id || last?.runId ? undefined : (last?.question ?? undefined)
  }
  watch([typed, unheard], () => keep(unheard()))

  return { typed, keep }
}
