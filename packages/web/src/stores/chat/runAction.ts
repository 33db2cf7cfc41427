/*
 * Turns an action and its inputs into a prompt and sends that as a question. runAction takes a
 * prompt that was filled beforehand or waits for fillAction, which falls back to the device, and
 * then passes prompt, files and hint on to send.
 */
import { PROMPT_FILL_LIMIT } from '@vandrel/shared'
import type { ActionRunResult } from '@vandrel/shared/wire/conversations'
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

/** The server fills an action's prompt; where that can't be reached, the device does. */
export async function fillAction(
  { id, title }: { id: string; title: string },
  inputs: ActionInputs,
  fileCount: number,
  labels: InputLabels,
): Promise<ActionRunResult> {
  // Offline gives false and an unreached server gives nothing, so both lead on to the device's own
  // prompt.
  const filled =
    useOfflineStore().online && (await chatApi.runAction(id, { inputs }).catch(ignoring(isUnreached)))
  if (filled) return filled
  const prompt =
    (await offlinePrompt(id, inputs, fileCount, labels, PROMPT_FILL_LIMIT)) ??
    [title, ...Object.values(labels)].join('\n') // only the server knows the words of an own action
  const action = (await import('@vandrel/shared/actions')).builtInActionById(id)
  const context = action && chosenProject(action.inputs, inputs, labels)
  return { prompt, conversationHint: { actionId: id, context } }
}

/** Runs an action as a question. */
export function createRunAction({ thread, opening, send, isBusy }: Parts) {
  return async function runAction(
    action: { id: string; title: string },
    inputs: ActionInputs = {},
    files: readonly File[] = [],
    labels: InputLabels = {},
    filled?: ActionRunResult,
  ) {
    const isRepeated = () => !filled && isBusy() // what was entered in a sheet comes but once, and must not be lost
    if (isRepeated()) return
    const isSameSession = watchSession()
    const { prompt, conversationHint: hint } =
      filled ?? (await fillAction(action, inputs, files.length, labels))
    // Filling takes time. If the session has changed or another answer has begun meanwhile, this
    // prompt must not go out.
    if (!isSameSession() || isRepeated()) return
    // This has to come before send, which would otherwise ask in the conversation still open. An
    // empty thread is new enough already.
    if (hint.newConversation && thread.messages.value.length > 0) opening.startNew()
    const { attachments, context } = hint
    await send(prompt, files, {
      label: hint.title || action.title,
      attachments,
      context,
      source: 'camera',
      actionId: action.id,
    })
  }
}
