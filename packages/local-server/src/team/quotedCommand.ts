/*
 * Turns a command that answers another message into a finished answer or into a request in full
 * words. readQuoted looks the quoted message up with the caller's own session; filing is done on
 * the spot, while tasks and deadlines come back as text that has the quoted words in it. What fits
 * no pattern goes back unchanged.
 */
import type { Session } from '../core/session'
import { Input } from '../http/input'
import { Refusal } from '../http/refusal'
import { MESSAGE_ACTIONS } from './messageActions'
import { attachments, changeMessage, describeMessage, messages, type StoredMessage } from './messages'
import { tellMessage } from './tellMessage'

const NO_MESSAGE = 'Antworte damit bitte auf die Nachricht, um die es geht.'

/** Commands about another message, as a request of its own for the chat's plain Pendro. */
const REQUESTS: [RegExp, (said: string, more: string) => string][] = [
  [
    /^mache? (?:daraus|draus) (?:bitte )?eine aufgabe\b(.*)/i,
    (said, more) => `Leg eine Aufgabe an: ${said}${more}`,
  ],
  [/^frist( (?:bis|am|zum) .+)/i, (said, more) => `Leg eine Frist an: ${said}${more}`],
]
const FILES_IT = /^lege? (?:das|es|die datei|den anhang) (?:bitte )?in die ablage\b/i

const hasFiles = (session: Session, { id }: StoredMessage) =>
  attachments(session).where('messageId', id).length > 0

function saidIn(session: Session, message: StoredMessage) {
  const { text, attachments: files } = describeMessage(session, message)
  return (text || files.map(({ fileName }) => fileName).join(', '))
    .replace(/\s+/g, ' ')
    .replace(/[.!?]+$/, '')
}

/** What a command means with the message that it answers: a full request, or an answer when it is done already. */
export function readQuoted(session: Session, question: StoredMessage, command: string) {
  const quoted = messages(session).get(question.replyToId)
  const target = quoted?.deletedAt ? undefined : quoted
  if (FILES_IT.test(command)) {
    // Files sent along with the command itself go before those of the quoted message.
    const message = hasFiles(session, question) ? question : target
    return { answer: message ? fileAttachments(session, message) : NO_MESSAGE }
  }
  for (const [pattern, requestFor] of REQUESTS) {
    // „mach daraus eine Aufgabe für Leyla“ on „Leisten bestellen.“ gives „Leg eine Aufgabe an:
    // Leisten bestellen für Leyla“: `more` keeps its leading space, and saidIn drops the full
    // stop.
    const [isMeant, more = ''] = pattern.exec(command) ?? []
    if (isMeant === undefined) continue
    if (!target) return { answer: NO_MESSAGE }
    return { request: requestFor(saidIn(session, target), more), sources: target.sources }
  }
  return { request: command }
}

function fileAttachments(session: Session, message: StoredMessage): string {
  try {
    const text = MESSAGE_ACTIONS.file(session, message, new Input({}))
    // No field changes, but the higher rev makes clients take the message anew, with the
    // documentId that is looked up on describing.
    tellMessage(session, 'message_updated', changeMessage(session, message.id, {}))
    return text
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return hasFiles(session, message) ? error.message : 'An dieser Nachricht hängt keine Datei.'
  }
}
