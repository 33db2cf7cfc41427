import type { Card } from '../pendro/cards'
import type { EditPresence } from './presence'
import type { UserRole } from './session'

export interface TeamMember {
  id: string
  name: string
  role: UserRole
  /** Whoever made the channel. */
  channelRole?: 'owner' | 'member'
  /** The newest message that this member has read. */
  lastReadSeq: number
  readAt?: string | null
}

/** Whoever can be added to a channel. */
export interface TeamPerson {
  id: string
  name: string
  role?: UserRole
}

export type TeamMessageKind = 'user' | 'pendro' | 'system'

export interface TeamLastMessage {
  id: string
  authorName: string
  /** At most 140 characters, as people read it. */
  text: string
  kind: TeamMessageKind
  hasAttachments: boolean
  createdAt: string
}

export interface TeamChannel {
  id: string
  kind: 'team' | 'project' | 'direct'
  /** The firm's one channel for everybody. */
  system?: 'general'
  /** Of a direct conversation: the other person's name. */
  name: string
  topic: string
  members: TeamMember[]
  unread: number
  /** An unread message mentions the user. */
  mentioned: boolean
  lastSeq: number
  lastMessage: TeamLastMessage | null
  /** Whether the user may rename the channel and change its members. */
  canManage: boolean
  caseId?: string
  /** A folder of the archive that belongs to the channel. */
  folderId?: string
  createdAt: string
  /** Follows the newest message. */
  updatedAt: string
}

export interface TeamAttachment {
  id: string
  kind: 'voice' | 'image' | 'file'
  fileName: string
  mime: string
  size: number
  /** Once the file lies in the archive. */
  documentId?: string | null
  durationMs?: number
  transcript?: string | null
  /** The bars of a voice message's waveform, 0 to 1. */
  peaks?: number[]
}

export interface TeamReaction {
  emoji: string
  count: number
  userIds: string[]
}

export interface TeamReply {
  id: string
  authorName: string
  preview: string
  deleted: boolean
}

export interface TeamMessage {
  id: string
  channelId: string
  /** Given by the server in the order of posting. */
  seq: number
  /** Rises with every change; a copy never replaces one with a higher number. */
  rev: number
  kind: TeamMessageKind
  author: { id: string; name: string }
  /** May hold references (`MentionRef`) and names behind an at sign. */
  text: string
  attachments: TeamAttachment[]
  /** Ids of the mentioned users. */
  mentions: string[]
  reactions: TeamReaction[]
  cards: Card[]
  replyTo: TeamReply | null
  /** Under which the sender's outbox posted it. */
  clientId?: string | null
  createdAt: string
  editedAt?: string | null
  /** A deleted message keeps its place. */
  deletedAt?: string | null
}

export interface UnreadSummary {
  unreadTotal: number
  mentioned: boolean
}

export interface TeamMessagePage {
  items: TeamMessage[]
  /** Leads to the next older page. */
  nextCursor?: string | null
  /** Of a catch-up: more changes wait. */
  hasMore?: boolean
  /** The highest `rev` that the answer covers. */
  lastRev: number
}

export interface NewTeamChannel {
  kind: 'team' | 'project'
  name: string
  topic?: string
  /** Left out: everybody but guests. */
  memberIds?: string[]
  caseId?: string
}

export interface TeamChannelPatch {
  name?: string
  topic?: string
  addMemberIds?: string[]
  removeMemberIds?: string[]
}

export interface NewTeamMessage {
  text?: string
  attachmentIds?: string[]
  replyToId?: string
  mentionIds?: string[]
  clientId: string
}

export interface PostedTeamMessage {
  message: TeamMessage
  /** The assistant's reply, when it was asked. */
  pendro?: TeamMessage | null
}

export interface TeamMessageAction {
  action: 'task' | 'deadline' | 'file'
  title?: string
  dueDate?: string | null
  assigneeId?: string | null
  attachmentId?: string
}

export interface TeamMessageActionAnswer {
  message: TeamMessage
  /** A German confirmation. */
  text?: string
}

/* ---------- Realtime ---------- */

export type PresenceStatus = 'online' | 'away' | 'offline'

export interface UserPresence {
  userId: string
  status: PresenceStatus
}

export interface RealtimeTicket {
  /** False when the server offers no realtime service. */
  enabled: boolean
  url?: string | null
  ticket?: string
}

export type RealtimeEvent =
  | { type: 'message' | 'message_updated'; channelId: string; message: TeamMessage }
  | { type: 'read'; channelId: string; userId: string; seq: number; readAt: string }
  | { type: 'channel_changed'; channelId?: string }
  | { type: 'channel_removed'; channelId: string }
  /** The assistant's `userId` is `pendro`. */
  | { type: 'typing'; channelId: string; userId: string; name: string; on: boolean }
  | ({ type: 'presence' } & UserPresence)
  | ({ type: 'edit_presence' } & EditPresence)

export type ClientFrame =
  | { type: 'auth'; ticket: string }
  | { type: 'sub' | 'unsub'; channels: string[] }
  | { type: 'typing'; channel: string; on: boolean }
  | { type: 'presence'; status: 'online' | 'away' }
  | { type: 'ping'; t: number }

export interface WelcomeFrame {
  type: 'welcome'
  userId: string
  channels: string[]
  presence?: UserPresence[]
  /** How often the server wants to hear a ping. */
  heartbeatMs?: number
}

export type ServerFrame =
  WelcomeFrame | { type: 'event'; event: RealtimeEvent; channel?: string } | { type: 'pong'; t: number }

export type RealtimeFrame = ClientFrame | ServerFrame
