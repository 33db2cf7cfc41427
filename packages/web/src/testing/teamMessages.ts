/*
 * Builds team messages and channels for tests that fit together: by default a message belongs to
 * the channel that `makeChannel` returns. `makeMessage(3)` has the id "m3", the text "Nachricht 3"
 * and 3 as both `seq` and `rev`.
 */
import type { TeamChannel, TeamMessage } from '@vandrel/shared/wire/team'

export const leyla = { id: 'leyla', name: 'Leyla Demir' }

/** A message of Leyla's, of today's noon. */
export const makeMessage = (seq: number, changes: Partial<TeamMessage> = {}): TeamMessage => ({
  id: `m${seq}`,
  channelId: 'werkstatt',
  seq,
  rev: seq,
  kind: 'user',
  author: leyla,
  text: `Nachricht ${seq}`,
  attachments: [],
  mentions: [],
  reactions: [],
  cards: [],
  replyTo: null,
  createdAt: '2026-03-10T11:00:00',
  ...changes,
})

/**
 * `lastSeq` and `lastMessage` don't follow from messages made above; a test that needs them sets
 * them in `changes`.
 */
export const makeChannel = (changes: Partial<TeamChannel> = {}): TeamChannel => ({
  id: 'werkstatt',
  kind: 'team',
  name: 'Werkstatt',
  topic: '',
  members: [],
  unread: 0,
  mentioned: false,
  lastSeq: 0,
  lastMessage: null,
  canManage: false,
  createdAt: '2026-03-01T08:00:00',
  updatedAt: '2026-03-01T08:00:00',
  ...changes,
})
