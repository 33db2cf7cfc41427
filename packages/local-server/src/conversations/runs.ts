import { setTimeout as pause } from 'node:timers/promises'
import type { AskStreamEvent } from '@vandrel/shared/wire/conversations'
import { inBackground } from '../core/background'
import { perServer, type Server } from '../core/server'
import type { Session } from '../core/session'
import { documents } from '../documents/documents'
import { answerQuestion, type Question } from '../pendro/answerQuestion'
import { confirmCardOf, steps } from '../pendro/steps'
import { addQuestion, conversations, keepAnswer, messages, type Message } from './conversations'

const WORDS_BEFORE_HOLD = 5
const READING_POLL_MS = 100
const READING_PATIENCE_MS = 30_000
const FAILED = 'Das hat leider nicht geklappt. Versuch es bitte gleich noch einmal.'

const live = perServer(() => ({
  /** By the id of their conversation. */
  runs: new Map<string, Run>(),
  hold: Promise.resolve(),
}))

/** The answer that is under way in one of the person's conversations. */
export const runOf = (session: Session, conversationId: string) =>
  conversations(session).get(conversationId) && live(session.server).runs.get(conversationId)

/** Lets every answer pause after its first words, until the function that this gives is called. */
export function holdAnswers(server: Server): () => void {
  let release = () => {}
  live(server).hold = new Promise((resolve) => (release = resolve))
  return release
}

/** Keeps the question and begins to answer it. An answer that is still under way there gives way. */
export function startRun(session: Session, conversationId: string, question: Question): Run {
  runOf(session, conversationId)?.stop()
  const run = new Run(session, addQuestion(session, conversationId, question))
  live(session.server).runs.set(conversationId, run)
  void inBackground(session.server, 'Antwort', () => run.answer(question))
  return run
}

interface Follower {
  send(event: AskStreamEvent): void
  end(): void
}

/** One answer on its way. It goes on whether or not anybody listens, and tells each newcomer all from its start. */
class Run {
  readonly id: string
  readonly #session: Session
  readonly #message: Message
  readonly #events: AskStreamEvent[] = []
  readonly #followers = new Set<Follower>()
  #hasEnded = false
  #sent: Pick<Message, 'content' | 'citations' | 'sources'> = { content: '' }

  constructor(session: Session, message: Message) {
    this.id = message.id
    this.#session = session
    this.#message = message
    this.#emit({ type: 'start', runId: this.id, conversationId: message.conversationId })
  }

  /** Gives the function that stops following. */
  follow(follower: Follower): () => void {
    for (const event of this.#events) follower.send(event)
    this.#followers.add(follower)
    return () => this.#followers.delete(follower)
  }

  /** What was said so far stays in the conversation. */
  stop() {
    messages(this.#session).patch(this.id, { ...this.#sent, status: 'stopped' })
    this.#end({ type: 'stopped', messageId: this.id })
  }

  async answer(question: Question) {
    try {
      await this.#pause(0) // the asker follows first
      await this.#awaitReading(question.attachments ?? [])
      const answer = answerQuestion(this.#session, question)
      const { text, step, sources, citations = [], suggestions } = answer
      if (step) this.#emit({ type: 'step', step: { ...step, id: 'work', status: 'done' } })
      Object.assign(this.#sent, { citations, sources })
      this.#emit({ type: 'citations', citations })
      await this.#say(text)

      const { cards = [] } = keepAnswer(this.#session, this.#message, answer)
      const all = [...cards, ...steps(this.#session).where('runId', this.id).map(confirmCardOf)]
      conversations(this.#session).patch(this.#message.conversationId, { unread: true })
      this.#end({ type: 'done', messageId: this.id, text, citations, cards: all, suggestions })
    } catch (error) {
      if (this.#isOver) return
      console.error(error)
      messages(this.#session).patch(this.id, { ...this.#sent, status: 'failed', error: FAILED })
      this.#end({ type: 'error', message: FAILED })
    }
  }

  /** Files that came with the question are mostly still being read. */
  async #awaitReading(ids: readonly string[]) {
    const isReading = () => ids.some((id) => documents(this.#session).get(id)?.status === 'processing')
    if (!isReading()) return
    this.#emit({
      type: 'step',
      step: { id: 'work', tool: 'read_document', label: 'Ich lese …', status: 'running' },
    })
    for (let waited = 0; waited < READING_PATIENCE_MS && isReading(); waited += READING_POLL_MS) {
      await this.#pause(READING_POLL_MS)
    }
  }

  async #say(text: string) {
    const { server } = this.#session
    const words = text.split(/(?<=\s)(?=\S)/)
    for (const [at, word] of words.entries()) {
      this.#sent.content += word
      this.#emit({ type: 'token', text: word })
      if (at + 1 === Math.min(WORDS_BEFORE_HOLD, words.length)) await live(server).hold
      await this.#pause(server.options.wordDelayMs)
    }
  }

  get #isOver() {
    return this.#hasEnded || this.#session.server.stopped.aborted
  }

  /** Throws when the run was stopped meanwhile, so that nothing more is said or kept. */
  async #pause(ms: number) {
    await pause(ms)
    if (this.#isOver) throw new Error('The run is over.')
  }

  #emit(event: AskStreamEvent) {
    this.#events.push(event)
    for (const follower of this.#followers) follower.send(event)
  }

  #end(last: AskStreamEvent) {
    this.#hasEnded = true
    live(this.#session.server).runs.delete(this.#message.conversationId)
    this.#emit(last)
    for (const follower of this.#followers) follower.end()
  }
}

export type { Run }
