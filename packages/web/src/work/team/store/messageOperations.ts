/*
 * Builds what a user can do with a message that is already shown, from reacting and editing to
 * transcribing a voice message. It stores no messages: it looks up the present copy through the
 * host and hands changed copies back to it. A reaction is shown before the server answers and
 * taken back if the call fails, while edits and deletions are shown after the answer. Voice
 * messages are transcribed on the device first and on the server if that fails. A transcript that
 * the server doesn't have stays in a reactive map that callers can watch.
 */
import type { Card } from '@vandrel/shared'
import type { TeamAttachment, TeamMessage, TeamMessageAction } from '@vandrel/shared/wire/team'
import { shallowReactive } from 'vue'
import { isApiError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { teamApi } from '@/api/tables/teamApi'
import { ignoring } from '@/platform/failures'
import { cachedAttachmentBlob } from './attachmentCache'

export interface MessageHost {
  findMessage: (id: string) => TeamMessage | null
  applyMessage: (channelId: string, message: TeamMessage) => void
  /** Puts an attachment in the place of the one with its id, whatever the message's `rev`. */
  replaceAttachment: (attachment: TeamAttachment) => void
  /** For when no event tells what an action has brought. */
  catchUpUnheard: (channelId: string) => Promise<void>
}

const NO_SPEECH_MODEL =
  'Für die Abschrift lädst Du einmal das Sprachmodell: Einstellungen → Sprache. Danach erkenne ich Sprachnachrichten direkt auf Deinem Gerät.'

const hasReacted = ({ reactions }: TeamMessage, emoji: string, userId: string | undefined) =>
  !!userId && reactions.some((reaction) => reaction.emoji === emoji && reaction.userIds.includes(userId))

/**
 * Gives a new copy and leaves the message as it was, so the caller can go back to it. With `on`
 * false, a count of 2 becomes 1, and a count of 1 becomes 0, which drops the whole entry at the
 * end.
 */
function withReaction(message: TeamMessage, emoji: string, userId: string, on: boolean): TeamMessage {
  // Without this a repeated call would count the same user twice, or take away a reaction that was
  // never there.
  if (hasReacted(message, emoji, userId) === on) return message
  const step = on ? 1 : -1
  const reactions = message.reactions.map((reaction) =>
    reaction.emoji === emoji
      ? {
          ...reaction,
          count: reaction.count + step,
          userIds: on ? [...reaction.userIds, userId] : reaction.userIds.filter((id) => id !== userId),
        }
      : reaction,
  )
  // For the first reaction with this emoji the map above found nothing to raise. The push goes
  // into the new array, not into the message's own.
  if (on && !reactions.some((reaction) => reaction.emoji === emoji)) {
    reactions.push({ emoji, count: 1, userIds: [userId] })
  }
  return { ...message, reactions: reactions.filter(({ count }) => count > 0) }
}

/** What can be done with a message that is already there. */
export function createMessageOperations(host: MessageHost) {
  const { findMessage, applyMessage, replaceAttachment, catchUpUnheard } = host
  /** Of voice messages whose transcript the server doesn't have. */
  const localTranscripts = shallowReactive(new Map<string, string>())

  function apply(message: TeamMessage) {
    applyMessage(message.channelId, message)
    return message
  }

  async function react(messageId: string, emoji: string) {
    const before = findMessage(messageId)
    const userId = sessionOwner()?.userId
    // Without a local copy or a signed-in user there is no telling which way to switch, so the
    // server is called without `on` and its answer is what gets shown.
    if (!before || !userId) return void apply(await teamApi.react(messageId, emoji))

    const on = !hasReacted(before, emoji, userId)
    // Kept so that the catch can tell by reference whether another copy has taken its place.
    const shown = apply(withReaction(before, emoji, userId, on))
    try {
      apply(await teamApi.react(messageId, emoji, on))
    } catch (failure) {
      // Only this reaction is taken back; a newer copy from the server never had it.
      const current = findMessage(messageId)
      // If nothing came in between, the former copy returns whole. Another copy with the same
      // `rev` carries a local change, such as a patched card, which must survive, so just the
      // reaction is undone in it. With `rev` 7 before and 8 now, the message is left alone.
      if (current === shown) apply(before)
      else if (current?.rev === before.rev) apply(withReaction(current, emoji, userId, !on))
      throw failure
    }
  }

  async function messageAction(message: TeamMessage, body: TeamMessageAction) {
    const answer = await teamApi.action(message, body)
    // Applied before the catch-up, so the new message is handed over even if that fails.
    apply(answer.message)
    await catchUpUnheard(answer.message.channelId)
    return answer
  }

  /** Changes an answer card on this device only. */
  function patchCard(messageId: string, cardId: string, fields: Partial<Card>) {
    // The copy keeps its `rev`, as nothing has changed on the server. An unknown message or card
    // id changes nothing.
    const message = findMessage(messageId)
    if (!message) return
    const cards = message.cards.map((card) => (card.id === cardId ? { ...card, ...fields } : card))
    apply({ ...message, cards })
  }

  async function transcribeOnDevice(attachmentId: string): Promise<string> {
    const recording = await cachedAttachmentBlob(attachmentId)
    const { transcribe } = await import('@/pendro/voice/voice')
    const text = (await transcribe(recording)).text.trim()
    // Silence counts as a failure, so the caller goes on to try the server.
    if (!text) throw new Error('Ich habe nichts verstanden.')
    return text
  }

  async function transcribeOnServer(attachmentId: string, deviceFailure: unknown) {
    try {
      const attachment = await teamApi.transcribe(attachmentId)
      replaceAttachment(attachment)
      return attachment.transcript ?? ''
    } catch (failure) {
      // The device's failure matters just for the wording: if it lacked consent for the model and
      // the server answers 501, the user is told how to load the model. Any other server failure
      // is passed on as it is.
      const needsModel = deviceFailure instanceof Error && deviceFailure.name === 'VoiceConsentError'
      if (needsModel && isApiError(failure) && failure.status === 501) {
        throw new Error(NO_SPEECH_MODEL, { cause: failure })
      }
      throw failure
    }
  }

  /** The text of a voice message, made once: on the device where that is possible. */
  async function transcribeVoice(message: TeamMessage, { id, transcript }: TeamAttachment): Promise<string> {
    // An empty transcript counts as none, so the recording is tried again.
    const known = transcript || localTranscripts.get(id)
    if (known) return known

    let text: string
    try {
      text = await transcribeOnDevice(id)
    } catch (failure) {
      return transcribeOnServer(id, failure) // a device has many reasons: no model, no memory, a format it can't read
    }
    // Just the author's device hands its text to the server. The first check keeps two missing ids
    // from passing as the same person.
    if (message.author.id && message.author.id === sessionOwner()?.userId) {
      const stored = await teamApi.setTranscript(id, text).catch(ignoring(isApiError))
      if (stored) {
        replaceAttachment(stored)
        return text
      }
    }
    // Reached for other people's messages, and for own ones when storing brought nothing back. The
    // next call finds the text here and skips the work.
    localTranscripts.set(id, text)
    return text
  }

  return {
    localTranscripts,
    react,
    editMessage: async (messageId: string, text: string) => apply(await teamApi.edit(messageId, text)),
    deleteMessage: async (messageId: string) => apply(await teamApi.remove(messageId)),
    messageAction,
    patchCard,
    transcribeVoice,
  }
}
