import type { StoredMessage } from '@vandrel/shared/wire/conversations'
import { resendUnheard } from '@/api/post'
import { api } from '@/api/tables/api'
import { chatApi } from '@/api/tables/chatApi'
import { changeMessage, documentsIn, type ThreadMessage } from './messages'
import type { Opening } from './opening'
import { wordsOf } from './outboxEntries'
import type { RunDriver } from './runDriver'
import type { Thread } from './thread'
import type { TypedQuestion } from './typedQuestion'

interface Parts {
  thread: Thread
  driver: RunDriver
  opening: Opening
  isBusy: () => boolean
  typedQuestion: TypedQuestion
}

export interface Rewound {
  /** The question that was taken back, to be edited. */
  text: string
  /** The files that went with it. */
  documentIds: string[]
  undo: () => Promise<void>
}

/** Takes a conversation back to before one of its questions. */
export function createRewind({ thread, driver, opening, isBusy, typedQuestion }: Parts) {
  const askedQuestions = () =>
    thread.messages.value.filter(({ role, pending }) => role === 'user' && !pending)

  /**
   * A question made on the device has no id, but the messages around it have. Another device may have asked between
   * them, so it is the last question before its answer.
   */
  function storedIdOf(question: ThreadMessage, stored: readonly StoredMessage[]) {
    const shown = thread.messages.value
    const at = shown.indexOf(question)
    const placeOf = (message?: ThreadMessage) => stored.findIndex(({ id }) => id === message?.id)
    const start = placeOf(shown.slice(0, at).findLast(({ id }) => id)) + 1
    const answered = placeOf(shown[at + 1])
    const asked = stored
      .slice(start, answered < 0 ? stored.length : answered)
      .findLast(({ role }) => role === 'user')
    return asked && wordsOf(asked.content) === wordsOf(question.text) ? asked.id : null
  }

  return async function rewindTo(key: string): Promise<Rewound | null> {
    const conversationId = thread.activeId.value
    const question = askedQuestions().find((message) => message.key === key)
    if (!conversationId || !question) return null
    if (isBusy()) driver.abort()
    const { messages: stored } = await api.conversations.get(conversationId)
    if (thread.activeId.value !== conversationId) return null // the user has left it as it was
    const messageId = question.id ?? storedIdOf(question, stored)
    if (!messageId) return null

    const asked = stored.filter(({ role }) => role === 'user')
    const place = asked.findIndex(({ id }) => id === messageId)
    const shown = askedQuestions()
    if (place >= 0 && asked.length - place > shown.length - shown.indexOf(question)) {
      await opening.open(conversationId, { force: true })
      throw new Error('Das Gespräch ging inzwischen an anderer Stelle weiter. Sieh es Dir bitte erst an.')
    }

    changeMessage(question, { id: messageId }) // a repetition must mean the same one, which may be gone by then
    typedQuestion.keep(question.text)
    const taken = resendUnheard(() => chatApi.rewind(conversationId, messageId))
    const { text, rewindId } = await taken.catch((failure) => {
      typedQuestion.typed.value ||= question.text
      throw failure
    })
    const cut = thread.messages.value.findIndex((message) => message.id === messageId)
    // Questions that wait in the outbox will still be asked, so they stay in sight.
    if (cut >= 0) thread.show(thread.messages.value.filter(({ pending }, at) => at < cut || pending))

    async function undo(id: string, questionId: string) {
      await chatApi.undoRewind(id, rewindId, questionId)
      if (thread.activeId.value === id) await opening.open(id, { force: true })
    }
    const documentIds = asked[place]?.cards?.flatMap(documentsIn) ?? []
    return { text, documentIds, undo: () => undo(conversationId, messageId) }
  }
}
