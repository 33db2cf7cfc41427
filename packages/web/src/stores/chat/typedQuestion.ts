import { ref, watch } from 'vue'
import { onSessionEnd, sessionOwner, watchSession } from '@/api/session'
import { keptDrafts } from '@/offline/keptDrafts'
import { wasHeard } from './askOnce'
import type { ThreadMessage } from './messages'
import type { RunTable } from './runTable'
import type { Thread } from './thread'

export type TypedQuestion = ReturnType<typeof createTypedQuestion>

/** What stands in the composer of this window. The device keeps it until the server has heard the question. */
export function createTypedQuestion({ messages }: Thread, { runs }: RunTable) {
  const typed = ref('')
  const kept = keptDrafts<string | Parameters<typeof wasHeard>[0]>('vandrel-typed-question')
  let asked = new Map<string, number>()
  /** For questions that the server is about to take out, too: the app may be closed before the answer. */
  function keep(...questions: string[]) {
    asked = new Map(questions.map((question) => [question, asked.get(question) ?? Date.now()]))
    const unanswered = [...asked].map(([question, askedAt]) => ({ question, askedAt }))
    kept.keep([...(typed.value ? [typed.value] : []), ...unanswered])
  }

  function takeLeft() {
    void kept.takeLeft(async (left) => {
      const isSameSession = watchSession()
      const [draft, ...rest] = left
      if (typed.value || !draft) return left
      if (typeof draft !== 'string' && (await wasHeard(draft))) return rest
      if (typed.value || !isSameSession()) return left // written meanwhile
      typed.value = typeof draft === 'string' ? draft : draft.question
      keep()
      return rest
    })
  }
  watch(sessionOwner, (owner) => owner && takeLeft(), { immediate: true })
  onSessionEnd(() => (typed.value = ''))

  const unheardAmong = (answers: Iterable<ThreadMessage>) =>
    [...answers].flatMap(({ id, runId, question }) => (!id && !runId && question) || [])
  /** Questions that wait may stand below the one being asked, or another conversation is open by now. */
  const unheard = () => unheardAmong(new Set([...runs.value.map(({ answer }) => answer), ...messages.value]))
  watch([typed, () => unheard().join('\n')], () => keep(...unheard()))

  const bringBack = (...questions: string[]) =>
    void (typed.value = [...questions, typed.value].filter(Boolean).join('\n'))

  /** What failed in the open thread would be gone when `next` takes its place, unless its words were heard after all. */
  function takeFailed(next: readonly ThreadMessage[] = []) {
    const known = [...messages.value, ...next].filter(({ id, runId }) => id ?? runId)
    const heard = new Set(known.map(({ role, text, question }) => (role === 'user' ? text : question)))
    const failed = unheardAmong(messages.value.filter(({ status }) => status === 'error'))
    bringBack(...failed.filter((question) => !heard.has(question)))
  }

  return { typed, keep, bringBack, takeFailed }
}
