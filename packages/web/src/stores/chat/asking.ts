import { joinLines } from '@vandrel/shared'
import type { ChatContext, ModelTier } from '@vandrel/shared/wire/conversations'
import type { Ref } from 'vue'
import { useOfflineStore } from '../offline'
import { documentsIn, makeAnswerPlaceholder, makeQuestion, type ThreadMessage } from './messages'
import type { Outbox } from './outbox'
import { hasContent, newEntryId, requestFor, type ChatOutboxEntry, type Question } from './outboxEntries'
import { currentPlace, isPlaceHintOn } from './placeHint'
import type { Rewound } from './rewind'
import type { RunDriver } from './runDriver'
import type { Run, RunTable } from './runTable'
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
  /** Undoes what was taken out of the conversation to ask this. */
  giveBack?: Run['giveBack']
}

interface Choice {
  textPrefix?: string
  options?: readonly { value: string; label: string }[]
}

const hasActed = ({ confirms, cards }: ThreadMessage) =>
  confirms.some(({ state }) => state === 'approved') ||
  cards.some(({ kind, status }) => kind === 'confirm' && status === 'approved')

interface Parts {
  thread: Thread
  table: RunTable
  driver: RunDriver
  outbox: Outbox
  model: Ref<ModelTier>
  isBusy: () => boolean
  /** Takes a question back at the server, with all that follows it; null where it never got there. */
  rewindTo: (key: string) => Promise<Rewound | null>
}

export type Asking = ReturnType<typeof createAsking>

/** The ways in which a question gets into the open thread. */
export function createAsking({ thread, table, driver, outbox, model, isBusy, rewindTo }: Parts) {
  const offline = useOfflineStore()
  /** What each answer was asked with, of which the thread shows only a part. */
  const askedWith = new WeakMap<ThreadMessage, AskOptions>()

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
  async function askInThread(
    message: ThreadMessage,
    question: Question,
    { canWait = false, giveBack }: { canWait?: boolean } & Pick<AskOptions, 'giveBack'> = {},
  ) {
    const request = requestFor({ ...question, ...circumstances(question.context) })
    const answer = makeAnswerPlaceholder(question.text)
    const { attachments, context, actionId } = request
    askedWith.set(answer, { label: question.label, attachments, context, actionId })
    const formerId = thread.messages.value.findLast(({ role, id }) => role === 'assistant' && id)?.id
    thread.insertAfter(message, answer)
    const run = table.register(answer, thread.activeId.value, {
      asked: true,
      question: message,
      formerId,
      giveBack,
    })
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
    if (!mustWait) return void (await askInThread(message, entry, options))
    await outbox.add(entry)
    outbox.flushIfReady()
  }

  let isRetrying = false

  async function retry(key: string) {
    const messages = thread.messages.value
    const at = messages.findIndex((message) => message.key === key)
    const answer = messages[at]
    const asked = messages.slice(0, at).findLast(({ role }) => role === 'user')
    if (answer?.question == null || isBusy() || isRetrying) return
    const options = askedWith.get(answer) ?? {
      label: asked?.label,
      attachments: asked?.cards.flatMap(documentsIn),
    }
    if (!answer.question && !options.attachments?.length) return

    // A new answer must know what was carried out, or it would propose that again.
    const isReplaceable = !hasActed(answer) && messages.slice(at + 1).every(({ pending }) => pending)
    const isKnown = !!(answer.id ?? answer.runId)
    const conversationId = thread.activeId.value
    let rewound: Rewound | null = null
    isRetrying = true
    try {
      // What the old answer proposes would go on waiting for a yes, beside the same proposal of the new one.
      if (asked && isReplaceable && thread.activeId.value && (isKnown || offline.online))
        rewound = await rewindTo(asked.key)
    } finally {
      isRetrying = false
    }
    // On a slow line, the user may have gone on to another conversation: the answer comes where it was asked for.
    if (thread.activeId.value !== conversationId) {
      const { context = null } = options
      if (rewound) await outbox.add({ ...entryFor(answer.question, options), conversationId, context })
      return outbox.flushIfReady()
    }
    if (isReplaceable || !isKnown) thread.removeWhere((message) => message === answer || message === asked)
    await ask(answer.question, { ...options, giveBack: rewound?.undo })
  }

  function answerChoice(card: Choice, values: readonly string[], freeText?: string | null) {
    const text = freeText?.trim()
    if (text) return ask((card.textPrefix ?? '') + text, { label: text })
    const labelOf = (value: string) => card.options?.find((option) => option.value === value)?.label ?? value
    return ask(joinLines(values), { label: values.map(labelOf).join(', ') })
  }

  return { entryFor, askInThread, ask, retry, answerChoice }
}
