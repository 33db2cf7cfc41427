import type { Card } from '@vandrel/shared'
import { defineStore } from 'pinia'
import { computed, effectScope, onScopeDispose, ref, watch } from 'vue'
import { isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { rethrowUnless } from '@/platform/failures'
import { onAppResume } from '@/platform/network'
import { useAuthStore } from '../auth'
import { useOfflineStore } from '../offline'
import { useToast } from '../toasts'
import { createAsking } from './asking'
import { createConversationList } from './conversationList'
import { createDecisionLog } from './decisionLog'
import { createDecisions } from './decisions'
import { isAllDone } from './isAllDone'
import { makeLocalAnswer, type ThreadMessage } from './messages'
import { createOpening } from './opening'
import { createOutbox, type Outbox } from './outbox'
import { createPins } from './pins'
import { createPreferences } from './preferences'
import { createReadAloud } from './readAloud'
import { createRewind } from './rewind'
import { createRunAction } from './runAction'
import { createRunDriver, type RunDriver } from './runDriver'
import { createRunEndNews } from './runEndNews'
import { createRunEvents } from './runEvents'
import { createRunTable, type Run } from './runTable'
import { createSending } from './sendingFiles'
import { createStartScreen } from './startScreen'
import { createThread } from './thread'
import { createTypedQuestion } from './typedQuestion'

export type { AskOptions } from './asking'
export type { ChatAttachment, InlineConfirm, ThreadMessage } from './messages'
export type { ChatOutboxEntry } from './outboxEntries'
export type { ChatPin } from './pins'
export type { Rewound } from './rewind'
export type { SendOptions, Unasked } from './sendingFiles'

/** All that the chat with Pendro knows. This file joins the parts, each of which has a file of its own. */
export const useChatStore = defineStore('chat', () => {
  const auth = useAuthStore()
  const offline = useOfflineStore()

  /** Each step up asks the chat's screen to celebrate, or to listen again. */
  const celebrateTick = ref(0)
  const listenTick = ref(0)
  const uploading = ref(false)

  const thread = createThread()
  const table = createRunTable()
  const decisionLog = createDecisionLog()
  const readAloud = createReadAloud()
  const preferences = createPreferences(readAloud.stopSpeech)

  /** An answer that waits for the network doesn't keep the user from asking: the question waits, too. */
  const holdsThread = (run: Run) =>
    !run.stopRequested && thread.has(run.answer) && (!run.detached || offline.online)
  const busy = computed(() => uploading.value || table.runs.value.some(holdsThread))
  const isBusy = () => busy.value
  const isOnline = () => offline.online
  const canResume = () => offline.online && !globalThis.document?.hidden

  const events = createRunEvents({ thread, table, decisionLog, onNewConversation })
  const driver: RunDriver = createRunDriver({ thread, table, events, canResume, onFinished })
  const list = createConversationList({ thread, table, isOnline, reattach: driver.reattach })
  const outbox: Outbox = createOutbox({
    thread,
    table,
    driver,
    isBusy,
    knowRunning: () => list.isLoaded.value || list.load(),
    askInThread: (...question) => asking.askInThread(...question),
  })
  const typedQuestion = createTypedQuestion(thread, table)
  const opening = createOpening({ thread, table, driver, list, outbox, typedQuestion })
  const rewindTo = createRewind({ thread, driver, opening, isBusy, typedQuestion })
  const asking = createAsking({
    thread,
    table,
    driver,
    outbox,
    model: preferences.model,
    isBusy,
    rewindTo,
  })
  const { send, stop } = createSending({ thread, outbox, asking, uploading, isBusy })
  const startScreen = createStartScreen({ thread, list, opening, celebrate })
  const tellEnd = createRunEndNews({ thread, list })

  /** Stops the answers of the open thread. A question that still waits for its files is given back. */
  function abort() {
    driver.abort()
    return stop()
  }

  function celebrate() {
    celebrateTick.value += 1
  }

  function celebrateIfAllDone(cards: readonly Card[]) {
    if (isAllDone(cards)) celebrate()
  }

  function onNewConversation(id: string) {
    if (outbox.entries.value.length > 0) void outbox.moveInto(id)
    if (!list.find(id)) void list.load()
  }

  async function readAndListen(answer: ThreadMessage) {
    if ((await readAloud.speakMessage(answer)) && preferences.handsFree.value) listenTick.value += 1
  }

  /** The question stands nowhere now, so the one it was to replace returns with its answer. */
  async function giveBack({ answer, giveBack: undo }: Run) {
    if (!undo) return
    try {
      await undo()
      useToast().error(`${answer.error} Die frühere Antwort steht wieder da.`)
    } catch (failure) {
      rethrowUnless(failure, isApiError) // it has arrived after all, or the line is gone: the thread offers another try
    }
  }

  function onFinished(run: Run) {
    const { answer } = run
    const isToBeRead = preferences.handsFree.value || readAloud.readsNextAnswer.value
    if (run.asked) readAloud.readsNextAnswer.value = false
    void tellEnd(run)
    if (answer.status === 'error' && !run.runId && !answer.id) {
      if (!thread.has(answer)) typedQuestion.bringBack(answer.question ?? '') // it stands in no conversation
      void giveBack(run)
    }
    if (answer.status === 'done' && thread.has(answer)) {
      celebrateIfAllDone(answer.cards)
      if (isToBeRead && answer.text.trim()) void readAndListen(answer)
    }
    if (answer.status === 'done' && (answer.usage || preferences.quota.value)) void preferences.loadQuota()
    outbox.flushIfReady()
  }

  /** Shows what was asked in the open conversation on another device or in another tab. */
  async function catchUp() {
    if (!canResume() || !auth.isAuthenticated) return
    await list.load()
    const id = thread.activeId.value
    const run = table.of(id)
    const hangs = thread.messages.value.some(({ status }) => status === 'streaming')
    if (!id || thread.opening.value || (run && thread.has(run.answer))) return
    const hasNews = hangs || list.hasNews(id)
    if (hasNews || list.hasOwnAnswer(id)) await opening.open(id, { force: true, onlyLonger: !hasNews })
  }

  let isResuming = false

  /** Catches up with what has happened while the app was offline or out of sight. */
  async function resumeAll() {
    if (isResuming || !canResume() || !auth.isAuthenticated) return
    isResuming = true
    try {
      driver.resumeDetached()
      void outbox.flush() // another window may have sent what waits here
      await catchUp()
      await opening.lookAgain()
    } finally {
      isResuming = false
    }
  }

  onScopeDispose(onAppResume(() => void resumeAll()))
  watch(isOnline, resumeAll)

  /** Watches that begin later must not end with the screen that happened to begin them. */
  const storeScope = effectScope()
  let outboxStart: Promise<unknown> | undefined

  function startOutbox() {
    outbox.followQueue()
    watch(sessionOwner, (owner) => {
      if (owner) void Promise.all([outbox.load(), list.load(), startScreen.loadPendros()])
    })
    return Promise.all([preferences.loadPrefs(), outbox.load()])
  }

  /** From now on the outbox sends by itself, and the chat follows a change of user or firm. */
  async function initOutbox() {
    await (outboxStart ??= storeScope.run(startOutbox))
  }

  return {
    conversations: list.conversations,
    /** The server has told them: an empty list means that there are none. */
    conversationsLoaded: list.isLoaded,
    localActivity: list.localActivity,
    activeConversation: computed(() => list.find(thread.activeId.value) ?? null),
    loadConversations: () => list.load(),
    isRunning: list.isRunning,
    isWaiting: list.isWaiting,
    isUnread: list.isUnread,
    lastActivity: list.lastActivity,

    activeId: thread.activeId,
    messages: thread.messages,
    opening: thread.opening,
    openError: thread.openError,
    viewing: thread.viewing,
    context: thread.context,
    pendroId: thread.pendroId,
    hasMessages: computed(() => thread.messages.value.length > 0),
    ...opening,
    setContext: thread.setContext,
    setViewing: (isShown: boolean) => void (thread.viewing.value = isShown),
    pushLocal: (text: string, cards: readonly unknown[] = []) => thread.append(makeLocalAnswer(text, cards)),
    rewindTo,

    typed: typedQuestion.typed,
    mentions: typedQuestion.mentions,
    busy,
    runningIds: table.runningIds,
    ask: asking.ask,
    retry: asking.retry,
    answerChoice: asking.answerChoice,
    send,
    runAction: createRunAction({ thread, opening, send, isBusy }),
    abort,
    resumeAll,
    catchUp,
    ...createDecisions({ thread, driver, list, decisionLog, celebrateIfAllDone }),

    outbox: outbox.entries,
    pendingCount: computed(() => outbox.entries.value.length),
    initOutbox,
    flushOutbox: outbox.flush,
    discardPending: outbox.discardWithFiles,

    celebrateTick,
    listenTick,
    ...startScreen,
    ...preferences,
    ...readAloud,
    ...createPins(thread.activeId),
  }
})
