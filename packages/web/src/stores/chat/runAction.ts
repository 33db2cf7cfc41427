import { PROMPT_FILL_LIMIT } from '@vandrel/shared'
import type { ActionRunResult } from '@vandrel/shared/wire/conversations'
import { watch } from 'vue'
import { isUnreached } from '@/api/errors'
import { watchSession } from '@/api/session'
import { chatApi } from '@/api/tables/chatApi'
import { ignoring } from '@/platform/failures'
import { useOfflineStore } from '../offline'
import { chosenProject, offlinePrompt, type ActionInputs, type InputLabels } from './offlinePrompt'
import type { Opening } from './opening'
import type { Send } from './sendingFiles'
import type { Thread } from './thread'

interface Parts {
  thread: Thread
  opening: Opening
  send: Send
  isBusy: () => boolean
}

/** Runs an action as a question. The server fills its prompt; where that can't be reached, the device does. */
export function createRunAction({ thread, opening, send, isBusy }: Parts) {
  const offline = useOfflineStore()

  const untilIdle = () => new Promise((resolve) => watch(isBusy, resolve, { once: true }))

  return async function runAction(
    { id, title }: { id: string; title: string },
    inputs: ActionInputs = {},
    files: readonly File[] = [],
    labels: InputLabels = {},
  ) {
    if (isBusy()) return
    const isSameSession = watchSession()

    async function fillOnDevice(): Promise<ActionRunResult> {
      const prompt = (await offlinePrompt(id, inputs, files.length, labels, PROMPT_FILL_LIMIT)) ?? title
      const action = (await import('@vandrel/shared/actions')).builtInActionById(id)
      const context = action && chosenProject(action.inputs, inputs, labels)
      return { prompt, conversationHint: { actionId: id, context } }
    }
    const filled = offline.online && (await chatApi.runAction(id, { inputs }).catch(ignoring(isUnreached)))
    const { prompt, conversationHint: hint } = filled || (await fillOnDevice())

    while (files.length > 0 && isBusy()) await untilIdle() // photos exist nowhere else
    if (!isSameSession() || isBusy()) return
    if (hint.newConversation && thread.messages.value.length > 0) opening.startNew()
    const { attachments, context } = hint
    await send(prompt, files, {
      label: hint.title || title,
      attachments,
      context,
      source: 'camera',
      actionId: id,
    })
  }
}
