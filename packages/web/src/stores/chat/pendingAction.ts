import { isRecord } from '@vandrel/shared'
import type { ActionRunResult, ConversationHint } from '@vandrel/shared/wire/conversations'
import { onSessionEnd } from '@/api/session'
import { readTabJson, writeTabJson } from '@/platform/localText'

/** An action that another screen has started, on its way to the chat. */
export interface PendingAction {
  actionId: string
  prompt: string
  hint: ConversationHint
  /** What the server has yet to get. */
  files?: readonly File[]
  at: number
}

const KEY = 'zandro.pendingAction'
const VALID_MS = 300_000

let inMemory: PendingAction | null = null

function keep(action: PendingAction | null) {
  inMemory = action
  writeTabJson(KEY, action && { ...action, files: undefined })
}

onSessionEnd(() => keep(null))

const isPendingAction = (stored: unknown): stored is PendingAction =>
  isRecord(stored) &&
  typeof stored.at === 'number' &&
  typeof stored.prompt === 'string' &&
  isRecord(stored.hint)

export function stashPendingAction(
  { prompt, conversationHint: hint, files }: ActionRunResult & Pick<PendingAction, 'files'>,
  now = Date.now(),
) {
  const action: PendingAction = { actionId: hint.actionId, prompt, hint, files, at: now }
  keep(action)
  return action
}

/** Gives the waiting action once, unless it is too old or another than the one named. */
export function takePendingAction(actionId?: string, now = Date.now()): PendingAction | null {
  const action = inMemory ?? readTabJson(KEY)
  if (!isPendingAction(action) || now - action.at > VALID_MS) return null
  if (actionId && action.actionId !== actionId) return null
  keep(null)
  return action
}

export const pendingActionRoute = ({ prompt, conversationHint }: ActionRunResult) => ({
  path: '/',
  query: { q: prompt, aktion: conversationHint.actionId },
})
