/*
 * Builds the object of actions that cards inject and provides it to the components below. The
 * screen supplies two of them, the others lead to the stores, the router and the tour. It has to
 * run during a component's setup, as `provide` and useRouter work there.
 */
import { provide } from 'vue'
import { useRouter } from 'vue-router'
import { CARD_ACTIONS, type CardActions } from '@/pendro/cards/context'
import { useAuthStore } from '@/stores/auth'
import { useChatStore } from '@/stores/chat'
import { helpTourId, runUi, startTour, titleTourSteps } from '@/stores/guide'
import { openCanvas } from '@/stores/shell/useCanvas'
import { sendFiles } from './handOverFiles'

/** What every card below the chat screen may do: in the thread, on the start screen and on the canvas. */
export function provideCardActions(ofScreen: Pick<CardActions, 'startAction' | 'celebrate'>): CardActions {
  const router = useRouter()
  const auth = useAuthStore()
  const chat = useChatStore()

  const actions: CardActions = {
    ...ofScreen,
    // A question asked while the chat is busy is dropped, not queued.
    ask: (question, options) => void (chat.busy || chat.ask(question, options)),
    answerChoice: (card, values, text) => chat.answerChoice(card, values, text),
    confirm: (key, card, approve, extra) => chat.confirmCard(key, card, approve, extra),
    openCanvas,
    navigate: (path) => void router.push(path),
    // A function, like its neighbours, so that a card reads the state at the time of the call.
    isBusy: () => chat.busy,
    canWrite: () => auth.canWrite,
    writtenAt: (key) => chat.messages.find((message) => message.key === key)?.createdAt,
    // No `caseId` is passed, so sendFiles may take the project from the open conversation.
    sendFiles: (files, text, options) => sendFiles(files, text, { source: options?.source ?? 'upload' }),
    askAbout: (question, documentIds) => chat.ask(question, { context: { documentIds } }),
    ui: (intent) => void runUi(intent),
    startGuide: (steps, title) =>
      steps ? startTour(titleTourSteps(steps, title), helpTourId(title)) : startTour(),
  }
  provide(CARD_ACTIONS, actions)
  return actions
}
