/*
 * Serves the messages of the team chat: reading, posting, editing, deleting, reactions, actions
 * and attachments. An attachment is uploaded first and belongs to no message until a post claims
 * it. Changes to a message go through one helper that stores them, broadcasts them and returns the
 * new state; each raises a revision, by which clients fetch what they have missed. Posting can
 * also bring an answer from the assistant, stored as a separate reply.
 */
import { rmSync } from 'node:fs'
import { mentionedMemberIds, mentionsAssistant, REACTIONS, TEAM_LIMITS } from '@vandrel/shared'
import type { PostedTeamMessage, TeamAttachment, TeamMessagePage } from '@vandrel/shared/wire/team'
import { together, wholeFirm, type Session } from '../core/session'
import type { Api } from '../core/subject'
import { sendFile } from '../documents/fileRoutes'
import { checkSize, cleanFileName } from '../documents/fileTypes'
import { readInput, type Input } from '../http/input'
import { forbidden, invalid, notHere, Refusal } from '../http/refusal'
import { log } from '../protection/auditChain'
import { readForm, textFields } from '../uploads/uploadForm'
import { askPendro } from './askPendro'
import { channels, mayManage, membersOf, type StoredChannel } from './channels'
import {
  addMessage,
  attachments,
  changeMessage,
  describeAttachment,
  describeMessage,
  messages,
  messagesOf,
  type StoredMessage,
} from './messages'
import { MESSAGE_ACTIONS } from './messageActions'
import { notifyMembers } from './notifyMembers'
import { tellMessage } from './tellMessage'
import { writeWhole } from '../storage/fileStore'

const { attachmentsPerMessage, fileMaxBytes, pageMax, textMax, transcriptMax, voiceMaxBytes } = TEAM_LIMITS
const TEXT = { label: 'Die Nachricht', max: textMax }

/**
 * A function, so that each refusal is a new error made where it is thrown.
 */
const alreadyDeleted = () => new Refusal(409, 'deleted', 'Diese Nachricht wurde gelöscht.')

/**
 * A missing or empty text gives null, and so does "abc", while "0" gives 0. Callers rely on that
 * difference between no number and zero.
 */
const numberIn = (text: string | undefined) => (text && Number.isFinite(Number(text)) ? Number(text) : null)

export function messageRoutes(api: Api) {
  api.get('/team/channels/:id/messages', (c) => {
    const { session } = c.var
    const { id, lastRev } = channels(session).require(c.req.param('id'))
    // The default is 50, within 1 and pageMax: 0 becomes 1 and 2.9 becomes 2.
    const limit = Math.min(pageMax, Math.max(1, Math.trunc(numberIn(c.req.query('limit')) ?? 50)))
    const since = numberIn(c.req.query('since'))
    // Without a cursor every seq is smaller than Infinity, so the newest page is given.
    const before = numberIn(c.req.query('before')) ?? Infinity
    const all = messagesOf(session, id)
    const describe = (found: readonly StoredMessage[]) => found.map((one) => describeMessage(session, one))

    // With since, a client catches up on changes, edits and deletions of old messages included.
    // Otherwise it pages back through the history.
    if (since !== null) {
      // Sorted by revision and not by place in the talk, so that cutting the list leaves out the
      // latest changes and the client can go on from the last one it got.
      const changed = all.filter(({ rev }) => rev > since).sort((one, other) => one.rev - other.rev)
      const page = changed.slice(0, limit)
      const hasMore = changed.length > limit
      // With revisions 11, 12 and 13 since 10 and a limit of 2, the page holds 11 and 12 and
      // lastRev is 12, so the next call finds 13. Giving the channel's own lastRev here would skip
      // it.
      return c.json({
        items: describe(page),
        hasMore,
        lastRev: hasMore ? page.at(-1)!.rev : lastRev,
      } satisfies TeamMessagePage)
    }
    const older = all.filter(({ seq }) => seq < before)
    // Takes the end of the list, which is the part nearest the cursor. Of messages 1 to 5 with a
    // limit of 2 come 4 and 5 with cursor 4, then 2 and 3 with cursor 2, then 1 and no cursor.
    const page = older.slice(-limit)
    return c.json({
      items: describe(page),
      nextCursor: older.length > limit ? String(page[0]!.seq) : null,
      lastRev,
    } satisfies TeamMessagePage)
  })

  api.post('/team/channels/:id/messages', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const channel = channels(session).require(c.req.param('id'))
    const clientId = input.text('clientId', { max: 100 })
    // A client that sends the same message again gets the stored one with status 200, not a
    // duplicate. Nothing is awaited between this search and the insert, so two copies of one
    // request can't both slip through. The same clientId from another author doesn't match.
    const known = messagesOf(session, channel.id).find(
      (message) => message.clientId === clientId && message.author.id === session.account.id,
    )
    if (known) return c.json(postedAnswer(session, known))

    const message = together(session, () => postMessage(session, channel, clientId, input))
    // Told after the writes have gone through, so that clients don't hear of a message that
    // failed.
    tellMessage(session, 'message', message)
    notifyMembers(session, channel, message)
    // The answer is made in a step of its own, after the question has been stored and told. If it
    // fails, the question remains.
    if (mentionsAssistant(message.text)) {
      tellMessage(
        session,
        'message',
        together(session, () => askPendro(session, message)),
      )
    }
    return c.json(postedAnswer(session, message), 201)
  })

  api.patch('/team/messages/:id', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const message = messages(session).require(c.req.param('id'))
    // Even those who manage the channel can't edit the words of others, though they may delete
    // them.
    if (message.kind !== 'user' || message.author.id !== session.account.id) throw forbidden()
    if (message.deletedAt) throw alreadyDeleted()
    const text = input.text('text', TEXT)
    const channel = channels(session).require(message.channelId)
    const members = membersOf(session, channel).map(({ account }) => account)
    const mentions = mentionedMemberIds(text, members)
    // If a was mentioned before and the text now names a and b, just b is notified.
    const added = mentions.filter((id) => !message.mentions.includes(id))
    const changed = change(session, message.id, { text, mentions, editedAt: new Date().toISOString() })
    notifyMembers(session, channel, { ...message, mentions }, added)
    return c.json(changed)
  })

  api.delete('/team/messages/:id', (c) => {
    const { session } = c.var
    const message = messages(session).require(c.req.param('id'))
    const isOwn = message.kind === 'user' && message.author.id === session.account.id
    const isAnswer = message.kind === 'pendro' && message.replyToId !== null
    // Anybody who sees an answer of the assistant may delete it, while a colleague's message takes
    // the right to manage the channel. The channel's own notices stay in any case.
    const mayDelete = isOwn || isAnswer || mayManage(session, channels(session).require(message.channelId))
    if (!mayDelete || message.kind === 'system') throw forbidden()
    if (!message.deletedAt) {
      // Record and file go together. With force, a file that is already missing doesn't stop the
      // deletion.
      for (const { id } of attachments(session).where('messageId', message.id)) {
        attachments(session).remove(id)
        rmSync(session.server.files.original(id), { force: true })
      }
    }
    if (!message.deletedAt) log(session, `Nachricht von ${message.author.name} im Team-Chat gelöscht`)
    // Deleting twice keeps the first time and writes no second log entry.
    const deletedAt = message.deletedAt ?? new Date().toISOString()
    // The emptied message stays in the table. Its seq keeps its place, and clients that catch up
    // by revision learn of the deletion.
    const deleted = change(session, message.id, {
      deletedAt,
      text: '',
      cards: [],
      sources: [],
      reactions: [],
      mentions: [],
    })
    // Answers quote it: they have to show that it is gone.
    for (const { id } of messagesOf(session, message.channelId).filter(
      ({ replyToId }) => replyToId === message.id,
    )) {
      // A change without fields still raises the revision and tells the clients, which is what
      // makes them show the quote anew.
      change(session, id, {})
    }
    return c.json(deleted)
  })

  api.post('/team/messages/:id/reactions', async (c) => {
    const { session } = c.var
    const userId = session.account.id
    const input = await readInput(c)
    const { id, reactions, deletedAt } = messages(session).require(c.req.param('id'))
    const emoji = input.oneOf('emoji', REACTIONS)
    if (deletedAt) throw alreadyDeleted()
    const userIds = reactions.find((reaction) => reaction.emoji === emoji)?.userIds ?? []
    // With "on" the client states the result it wants, and repeating the request changes nothing.
    // Without it, the reaction is switched over.
    const on = input.has('on') ? input.flag('on') : !userIds.includes(userId)
    // Taking the person out first keeps them from being listed twice. From a and b, switching b on
    // gives a and b again, and switching b off leaves a.
    const others = userIds.filter((one) => one !== userId)
    const now = on ? [...others, userId] : others
    // A known emoji keeps its place in the row, and a new one goes to the end.
    const changed = reactions.some((reaction) => reaction.emoji === emoji)
      ? reactions.map((one) => (one.emoji === emoji ? { emoji, userIds: now, count: now.length } : one))
      : [...reactions, { emoji, userIds: now, count: now.length }]
    // A reaction that nobody holds any more disappears instead of staying with a count of 0.
    return c.json(change(session, id, { reactions: changed.filter(({ count }) => count > 0) }))
  })

  api.post('/team/messages/:id/actions', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const message = messages(session).require(c.req.param('id'))
    if (message.deletedAt || message.kind === 'system')
      throw invalid('id', 'Mit dieser Nachricht geht das nicht.')
    // What the action writes is grouped together, and the notice follows once it has succeeded. If
    // the action throws, the channel hears nothing of it.
    const text = together(session, () =>
      MESSAGE_ACTIONS[input.oneOf('action', ['task', 'deadline', 'file'])](session, message, input),
    )
    const notice = addMessage(session, message.channelId, {
      kind: 'system',
      author: { id: '', name: '' },
      text: `${session.account.name}: ${text}`,
    })
    // Filing alters an attachment but not the message itself, so an empty change brings the new
    // state to the clients.
    const changed = change(session, message.id, {})
    tellMessage(session, 'message', notice)
    return c.json({ message: changed, text })
  })

  attachmentRoutes(api)
}

/** Writes the change, tells everybody, and gives the message as it is now. */
function change(session: Session, id: string, changes: Partial<StoredMessage>) {
  const message = changeMessage(session, id, changes)
  tellMessage(session, 'message_updated', message)
  return describeMessage(session, message)
}

/**
 * Serves both a new post and a repeated one. The assistant's answer is looked up by its reply
 * link, so a repeated request gets it too.
 */
function postedAnswer(session: Session, message: StoredMessage): PostedTeamMessage {
  const answer = messagesOf(session, message.channelId).find(
    ({ kind, replyToId }) => kind === 'pendro' && replyToId === message.id,
  )
  return {
    message: describeMessage(session, message),
    ...(answer && { pendro: describeMessage(session, answer) }),
  }
}

/**
 * Checks everything before the first write: text or attachments must be there, a quoted message
 * must be from this channel, and the attachments must be free. Then it stores the message and
 * claims the attachments. Run it inside together, as the route does, since it makes several
 * writes.
 */
function postMessage(session: Session, channel: StoredChannel, clientId: string, input: Input) {
  const author = { id: session.account.id, name: session.account.name }
  const text = input.optionalText('text', TEXT) ?? ''
  const listed = (name: string, max: number) => (input.has(name) ? input.texts(name, max) : [])
  const attachmentIds = listed('attachmentIds', attachmentsPerMessage + 1) // a voice message may be one more
  const replyToId = input.optionalText('replyToId')
  if (!text && attachmentIds.length === 0) throw invalid('text', 'Die Nachricht ist leer.')
  if (replyToId && messages(session).require(replyToId).channelId !== channel.id) {
    throw invalid('replyToId', 'Diese Nachricht gehört zu einem anderen Kanal.')
  }
  for (const id of attachmentIds) {
    const { channelId, messageId, uploadedBy } = attachments(session).require(id)
    // An attachment can be claimed once, by the person who uploaded it and in the channel it was
    // uploaded to.
    if (channelId !== channel.id || messageId !== null || uploadedBy !== author.id) {
      throw invalid('attachmentIds', 'Dieser Anhang gehört zu einer anderen Nachricht.')
    }
  }
  const memberIds = new Set(membersOf(session, channel).map(({ account }) => account.id))
  // Ids of people outside the channel are dropped without an error. On a later edit the mentions
  // are worked out from the text instead.
  const mentions = listed('mentionIds', TEAM_LIMITS.membersMax).filter((id) => memberIds.has(id))
  const message = addMessage(session, channel.id, {
    kind: 'user',
    author,
    text,
    mentions,
    replyToId,
    clientId,
  })
  // The claim needs the message's id, so it comes after the insert.
  for (const id of attachmentIds) attachments(session).patch(id, { messageId: message.id })
  return message
}

function attachmentRoutes(api: Api) {
  api.post('/team/channels/:id/attachments', async (c) => {
    const { session } = c.var
    const { id: channelId } = channels(session).require(c.req.param('id'))
    const form = await readForm(c)
    const { file } = form
    const fields = textFields(form)
    // A form field named file may also hold plain text, which isn't a File.
    if (!(file instanceof File)) throw invalid('file', 'Die Datei fehlt.')
    checkSize(file.size)
    const isVoice = fields.kind === 'voice'
    // The sender's kind field decides which limit applies, not the type of the file.
    if (file.size > (isVoice ? voiceMaxBytes : fileMaxBytes)) {
      const most = isVoice
        ? 'Die Aufnahme ist zu groß (höchstens 5 MB).'
        : 'Die Datei ist zu groß (höchstens 25 MB).'
      throw new Refusal(413, 'too_large', most)
    }
    const bytes = new Uint8Array(await file.arrayBuffer())
    const durationMs = numberIn(fields.durationMs)
    // The empty messageId marks it as not sent yet, and postMessage fills it in. A file type that
    // isn't a plain pair like image/png is stored as application/octet-stream, and a transcript
    // that is too long is cut, not refused.
    const attachment = attachments(session).add({
      kind: isVoice ? 'voice' : file.type.startsWith('image/') ? 'image' : 'file',
      fileName: cleanFileName(file.name),
      mime: /^[\w.+-]+\/[\w.+-]+$/.test(file.type) ? file.type : 'application/octet-stream',
      size: file.size,
      channelId,
      uploadedBy: session.account.id,
      messageId: null,
      ...(durationMs !== null && { durationMs }),
      ...(fields.transcript && { transcript: fields.transcript.slice(0, transcriptMax) }),
    })
    // The path comes from the id that the record has just been given.
    writeWhole(session.server.files.original(attachment.id), bytes)
    return c.json({ attachment: describeAttachment(session, attachment) }, 201)
  })

  api.get('/team/attachments/:id/file', (c) => {
    const { session } = c.var
    return sendFile(session.server, c, attachments(session).require(c.req.param('id')))
  })

  api.put('/team/attachments/:id/transcript', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const { id, kind, uploadedBy, messageId } = attachments(session).require(c.req.param('id'))
    if (kind !== 'voice' || uploadedBy !== session.account.id) throw forbidden()
    const transcript = input.text('transcript', { label: 'Die Abschrift', max: transcriptMax })
    // Written through the whole-firm view. The line above has already made sure that it is the
    // uploader's own recording.
    const attachment = attachments(wholeFirm(session)).patch(id, { transcript })
    // Before the recording is sent there is no message, and nobody to tell. Afterwards the empty
    // change brings the transcript to the others.
    if (messageId) change(session, messageId, {})
    return c.json(describeAttachment(session, attachment) satisfies TeamAttachment)
  })

  api.post('/team/attachments/:id/transcribe', (c) => {
    // An attachment that the asker can't see is refused as such, before the general answer that
    // speech recognition isn't set up.
    attachments(c.var.session).require(c.req.param('id'))
    throw notHere(
      'Für Abschriften braucht der Server eine Spracherkennung. Auf diesem Rechner ist keine eingerichtet.',
    )
  })
}
