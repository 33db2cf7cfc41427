/*
 * Turns a chat message into a task, a deadline or filed documents. The route picks one entry by
 * name, runs it and posts the returned sentence to the channel as a notice. The project of the
 * channel is carried over to whatever is made. Bad input is refused by throwing before anything is
 * written.
 */
import { readFileSync } from 'node:fs'
import { formatIsoDate } from '@vandrel/shared'
import { wholeFirm, type Session } from '../core/session'
import { addOwnDeadline } from '../deadlines/reminders'
import { acceptedType } from '../documents/fileTypes'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { colleagueId } from '../people/colleagues'
import { addTask, tellOfTask } from '../tasks/tasks'
import { takeInBytes } from '../uploads/intake'
import { channels } from './channels'
import { attachments, findFiled, type StoredMessage } from './messages'

/**
 * The sentence returned is shown in the chat after the acting person's name, so it should make
 * sense to everybody in the channel.
 */
type Act = (session: Session, message: StoredMessage, input: Input) => string

const TITLE = { label: 'Der Titel', max: 300 }

/**
 * Gives null for a channel without a project, and fails if the session can't see the channel.
 */
export const caseOf = (session: Session, { channelId }: StoredMessage) =>
  channels(session).require(channelId).caseId

/** What a message can become. Each gives the sentence that tells of it. */
export const MESSAGE_ACTIONS: Record<'task' | 'deadline' | 'file', Act> = {
  task(session, message, input) {
    const title = input.text('title', TITLE)
    const me = session.account.id
    // Without an assignee, the task falls to the person who makes it. In that case requestedBy is
    // left out, as nobody asked on another's behalf.
    const wantedId = colleagueId(session, input.optionalText('assigneeId'), 'assigneeId') ?? me
    // The last argument tells whether another session sees this channel, whose name stands in the
    // task's detail.
    const task = addTask(
      session,
      {
        kind: 'custom',
        title,
        detail: `Aus dem Team-Chat: ${channels(session).require(message.channelId).name}`,
        dueDate: input.date('dueDate'),
        assigneeId: wantedId,
        caseId: caseOf(session, message),
        ...(wantedId !== me && { requestedBy: me }),
      },
      (standIn) => !!channels(standIn).get(message.channelId),
    )
    tellOfTask(session, task)
    return `Aufgabe „${title}“ angelegt.`
  },

  deadline(session, message, input) {
    const title = input.text('title', TITLE)
    const dueDate = input.date('dueDate')
    // A task may go without a date, but a deadline may not.
    if (!dueDate) throw invalid('dueDate', 'Das Datum fehlt.')
    // What was said among some is not for the whole office.
    const kind = channels(session).require(message.channelId).system === 'general' ? 'custom' : 'reminder'
    addOwnDeadline(session, { title, dueDate, kind, caseId: caseOf(session, message) })
    return `Frist „${title}“ für den ${formatIsoDate(dueDate)} eingetragen.`
  },

  file(session, message, input) {
    const wanted = input.optionalText('attachmentId')
    // Voice messages can't be filed. The search for the filed document covers the whole firm, so
    // one that the asker can't see still counts and isn't filed twice. Without an attachmentId,
    // all that remain are taken.
    const unfiled = attachments(session)
      .where('messageId', message.id)
      .filter(
        ({ id, kind, documentId }) =>
          kind !== 'voice' && !findFiled(wholeFirm(session), documentId) && (!wanted || id === wanted),
      )
    // This also answers a message without attachments and an attachmentId that belongs to another
    // message.
    if (unfiled.length === 0) throw invalid('attachmentId', 'Das liegt schon in der Ablage.')
    const caseId = caseOf(session, message)
    for (const { id, fileName, mime } of unfiled) {
      // The document's date of capture is when the message was written, not when it is filed.
      const { document } = takeInBytes(session, {
        bytes: readFileSync(session.server.files.original(id)),
        fileName,
        mime: acceptedType(mime, fileName),
        fields: { source: 'team', capturedAt: message.createdAt, ...(caseId && { caseId }) },
      })
      // This link is what the filter above looks at, so a second call passes over the attachment.
      attachments(session).patch(id, { documentId: document.id })
    }
    return unfiled.length === 1
      ? `„${unfiled[0]!.fileName}“ liegt in der Ablage.`
      : `${unfiled.length} Anhänge liegen in der Ablage.`
  },
}
