import { chatApi } from '@/api/tables/chatApi'
import type { ThreadMessage } from './messages'
import type { Opening } from './opening'
import type { RunDriver } from './runDriver'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  driver: RunDriver
  opening: Opening
  isBusy: () => boolean
}

export interface Rewound {
  /** The question that was taken back, to be edited. */
  text: string
  undo: () => Promise<void>
}

/** Takes a conversation back to before one of its questions. */
export function createRewind({ thread, driver, opening, isBusy }: Parts) {
  const askedQuestions = () =>
    thread.messages.value.filter(({ role, pending }) => role === 'user' && !pending)

  /**
   * A question made on the device learns its id from the stored conversation. One that never reached the server
   * shifts the count, so the text has to match as well.
   */
  async function storedIdOf(question: ThreadMessage, conversationId: string) {
    const position = askedQuestions().indexOf(question)
    await opening.open(conversationId, { force: true })
    const stored = thread.activeId.value === conversationId ? askedQuestions()[position] : undefined
    return stored?.text === question.text ? stored.id : null
  }

  return async function rewindTo(key: string): Promise<Rewound | null> {
    const conversationId = thread.activeId.value
    const question = askedQuestions().find((message) => message.key === key)
    if (!conversationId || !question) return null
    if (isBusy()) driver.abort()
    const messageId = question.id ?? (await storedIdOf(question, conversationId))
    if (!messageId) return null

    const { text, rewindId } = await chatApi.rewind(conversationId, messageId)
    const cut = thread.messages.value.findIndex(({ id }) => id === messageId)
    // Questions that wait in the outbox will still be asked, so they stay in sight.
    if (cut >= 0) thread.show(thread.messages.value.filter(({ pending }, at) => at < cut || pending))

    async function undo(id: string) {
      await chatApi.undoRewind(id, rewindId)
      if (thread.activeId.value === id) await opening.open(id, { force: true })
    }
    return { text, undo: () => undo(conversationId) }
  }
}
