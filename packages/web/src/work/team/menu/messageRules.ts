import { stripAssistantMention } from '@vandrel/shared'
import type { TeamMessage } from '@vandrel/shared/wire/team'
import { textWithNames } from '@/mentions/mentionText'

const LONGEST_TITLE = 120
const CUT_TITLE = 117

/** What a task or deadline made of the message is called at first. */
export function defaultTitle(
  { text, attachments: [first] }: Pick<TeamMessage, 'text' | 'attachments'>,
  mentioned: Parameters<typeof textWithNames>[1] = new Map(),
): string {
  const title = stripAssistantMention(textWithNames(text, mentioned))
  if (title.length > LONGEST_TITLE) return `${title.slice(0, CUT_TITLE).trimEnd()} …`
  if (title || !first) return title
  return first.kind === 'voice' ? 'Sprachnachricht ansehen' : first.fileName
}

export interface MessageReader {
  id: string | null
  canWrite: boolean
  /** Of the message's channel. */
  canManage: boolean
}

export const isWrittenBy = ({ kind, author }: Pick<TeamMessage, 'kind' | 'author'>, userId: string | null) =>
  kind === 'user' && !!userId && author.id === userId

/** Whoever wrote it, whoever manages the channel; answers of the assistant may go away by anyone's hand. */
export function mayDelete(message: TeamMessage, reader: MessageReader): boolean {
  const { kind, deletedAt, replyTo } = message
  if (!reader.canWrite || deletedAt || kind === 'system') return false
  return isWrittenBy(message, reader.id) || reader.canManage || (kind === 'pendro' && replyTo !== null)
}
