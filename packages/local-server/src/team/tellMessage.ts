import type { Firm } from '../core/session'
import { describeMessage, messages, type StoredMessage } from './messages'
import { tellChannel } from './realtime'

/** Shows a message to everyone in its channel, each as they may see it. */
export function tellMessage(firm: Firm, type: 'message' | 'message_updated', message: StoredMessage) {
  const { channelId } = message
  tellChannel(firm, channelId, (session) => ({
    type,
    channelId,
    message: describeMessage(session, messages(session).require(message.id)),
  }))
}
