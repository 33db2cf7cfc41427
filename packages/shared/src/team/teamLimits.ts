import { VOICE_MESSAGE_MAX_MS } from './voiceMessages'

/** What client and server allow in the firm's messenger. */
export const TEAM_LIMITS = {
  textMax: 4000,
  nameMax: 80,
  topicMax: 300,
  voiceMaxMs: VOICE_MESSAGE_MAX_MS,
  voiceMaxBytes: 5_242_880,
  fileMaxBytes: 26_214_400,
  attachmentsPerMessage: 10,
  documentsPerMessage: 10,
  membersMax: 500,
  pageMax: 100,
  transcriptMax: 10_000,
} as const

/** The reactions offered on a message. */
export const REACTIONS = ['👍', '\u2764\uFE0F', '😂', '😮', '🙏', '✅', '👀', '🎉'] as const

/** Why a realtime connection ended. */
export const CLOSE_CODES = {
  goingAway: 1001,
  slowConsumer: 1013,
  reconnect: 4000,
  unauthorized: 4401,
  authTimeout: 4408,
} as const
