import type { MentionRef } from '@vandrel/shared'
import type { ChatContext } from '@vandrel/shared/wire/conversations'
import { ref, shallowRef, watch } from 'vue'
import { onSessionEnd, sessionOwner, watchSession } from '@/api/session'
import { keptDrafts, plain } from '@/offline/keptDrafts'
import { wasHeard } from './askOnce'
import type { ThreadMessage } from './messages'
import type { RunTable } from './runTable'
import type { Thread } from './thread'

/** What a name written into a question stands for. */
interface WrittenMention {
  label: string
  ref: MentionRef
}

interface LeftQuestion {
  question: string
  /** Missing when it was only typed. */
  askedAt?: number
  /** What it is about. */
  context?: ChatContext | null
  mentions?: readonly WrittenMention[]
}

export type TypedQuestion = ReturnType<typeof createTypedQuestion>

/** What stands in the composer of this window. The device keeps it until the server has heard the question. */
export function createTypedQuestion({ messages, context }: Thread, { runs }: RunTable) {
  const typed = ref('')
  /** Also of what was sent: it may come back. */
  const mentions = shallowRef<readonly WrittenMention[]>([])
  const kept = keptDrafts<string | LeftQuestion>('vandrel-typed-question')
  let asked = new Map<string, LeftQuestion>()
  /** For questions that the server is about to take out, too: the app may be closed before the answer. */
  function keep(...questions: string[]) {
    const about = plain({ context: context.value, mentions: mentions.value })
    asked = new Map(
      questions.map((question) => [
        question,
        asked.get(question) ?? { question, askedAt: Date.now(), ...about },
      ]),
    )
    kept.keep([...(typed.value ? [{ question: typed.value, ...about }] : []), ...asked.values()])
  }

  function takeLeft() {
    void kept.takeLeft(async (left) => {
      const isSameSession = watchSession()
      const [first, ...rest] = left
      if (typed.value || !first) return left
      const draft = typeof first === 'string' ? { question: first } : first // earlier versions kept the text alone
      if (await wasHeard(draft)) return rest
      if (typed.value || !isSameSession()) return left // written meanwhile
      mentions.value = [...mentions.value, ...(draft.mentions ?? [])]
      typed.value = draft.question
      context.value ??= draft.context ?? null
      keep()
      return rest
    })
  }
  watch(sessionOwner, (owner) => owner && takeLeft(), { immediate: true })
  onSessionEnd(() => {
    typed.value = ''
    mentions.value = []
  })

  const unheardAmong = (answers: Iterable<ThreadMessage>) =>
    [...answers].flatMap(({ id, runId, question }) => (!id && !runId && question) || [])
  /** Questions that wait may stand below the one being asked, or another conversation is open by now. */
  const unheard = () => unheardAmong(new Set([...runs.value.map(({ answer }) => answer), ...messages.value]))
  watch([typed, context, mentions, () => unheard().join('\n')], () => keep(...unheard()))

  const bringBack = (...questions: string[]) =>
    void (typed.value = [...questions, typed.value].filter(Boolean).join('\n'))

  /** What failed in the open thread would be gone when `next` takes its place, unless its words were heard after all. */
  function takeFailed(next: readonly ThreadMessage[] = []) {
    const known = [...messages.value, ...next].filter(({ id, runId }) => id ?? runId)
    const heard = new Set(known.map(({ role, text, question }) => (role === 'user' ? text : question)))
    const failed = unheardAmong(messages.value.filter(({ status }) => status === 'error'))
    bringBack(...failed.filter((question) => !heard.has(question)))
  }

  return { typed, mentions, keep, bringBack, takeFailed }
}
