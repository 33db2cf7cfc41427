import { joinLines } from '@vandrel/shared'
import type { ChatContext, ModelTier } from '@vandrel/shared/wire/conversations'
import type { Ref } from 'vue'
import { useOfflineStore } from '../offline'
import { makeAnswerPlaceholder, makeQuestion, type ThreadMessage } from './messages'
import type { Outbox } from './outbox'
import { hasContent, newEntryId, requestFor, type ChatOutboxEntry, type Question } from './outboxEntries'
import { currentPlace, isPlaceHintOn } from './placeHint'
import type { RunDriver } from './runDriver'
import type { RunTable } from './runTable'
import { ownerStamp } from './storedOutbox'
import type { Thread } from './thread'

export interface AskOptions {
  /** Shown in place of the question. */
  label?: string | null
  /** Ids of documents. */
  attachments?: readonly string[]
  /** Else the thread's. */
  context?: ChatContext | null
  actionId?: string
}

interface Choice {
  textPrefix?: string
  options?: readonly { value: string; label: string }[]
}

interface Parts {
  thread: Thread
  table: RunTable
  driver: RunDriver
  outbox: Outbox
  model: Ref<ModelTier>
  isBusy: () => boolean
}

export type Asking = ReturnType<typeof createAsking>

/** The ways in which a question gets into the open thread. */
export function createAsking({ thread, table, driver, outbox, model, isBusy }: Parts) {
  const offline = useOfflineStore()

  /** Where, with whom and how deep the user asks at this moment. */
  const circumstances = (context?: ChatContext | null) => ({
    conversationId: thread.activeId.value,
    pendroId: thread.activeId.value ? null : thread.pendroId.value,
    model: model.value === 'fast' ? null : model.value,
    context: context ?? thread.context.value,
  })

  const entryFor = (text: string, options: AskOptions): ChatOutboxEntry => ({
    id: newEntryId(),
    text: text.trim(),
    label: options.label ?? null,
    ...circumstances(options.context),
    documentIds: [...(options.attachments ?? [])],
    files: [],
    ...ownerStamp(),
    createdAt: Date.now(),
    ...(options.actionId && { actionId: options.actionId }),
  })

  /** The answer comes right below its question, also where others wait after that. */
  async function askInThread(message: ThreadMessage, question: Question, { canWait = false } = {}) {
    const request = requestFor({ ...question, ...circumstances(question.context) })
    const answer = makeAnswerPlaceholder(question.text)
    thread.insertAfter(message, answer)
    const run = table.register(answer, thread.activeId.value, { asked: true })
    const place = isPlaceHintOn() && (await currentPlace())
    const wasSent = await driver.send(run, { ...request, ...(place && { place }) }, { canWait })
    if (!wasSent) thread.removeWhere((other) => other === answer)
    return wasSent
  }

  /** Ends when the answer has ended, or its stream is lost, or the question waits in the outbox. */
  async function ask(text: string, options: AskOptions = {}) {
    const entry = entryFor(text, options)
    if (!hasContent(entry) || isBusy()) return
    thread.openError.value = null

    // A conversation that is still being opened would replace the question; the outbox asks it afterwards.
    const mustWait = !offline.online || thread.opening.value
    const fields = { text: entry.text, label: entry.label, pending: mustWait }
    const message = makeQuestion(fields, mustWait ? entry.id : undefined)
    thread.append(message)
    if (!mustWait) return void (await askInThread(message, entry))
    await outbox.add(entry)
    outbox.flushIfReady()
  }

  async function retry(key: string) {
    const messages = thread.messages.value
    const at = messages.findIndex((message) => message.key === key)
    const answer = messages[at]
    const before = messages[at - 1]?.role === 'user' ? messages[at - 1] : undefined
    const attachments = before?.attachments.flatMap(({ documentId }) => documentId ?? []) ?? []
    if (answer?.question == null || (!answer.question && attachments.length === 0) || isBusy()) return
    thread.removeWhere((message) => message === answer || message === before)
    await ask(answer.question, { label: before?.label, attachments })
  }

  function answerChoice(card: Choice, values: readonly string[], freeText?: string | null) {
    const text = freeText?.trim()
    if (text) return ask((card.textPrefix ?? '') + text, { label: text })
    const labelOf = (value: string) => card.options?.find((option) => option.value === value)?.label ?? value
    return ask(joinLines(values), { label: values.map(labelOf).join(', ') })
  }

  return { entryFor, askInThread, ask, retry, answerChoice }
}
