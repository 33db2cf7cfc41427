/*
 * Holds the names of the supported chats and the wording of their channel fields. Both tables are
 * keyed by `ChatKind`, so a further kind doesn't compile until it has its texts.
 */
import type { ChatKind } from '@vandrel/shared/wire/connectors'

export const CHAT_NAMES: Readonly<Record<ChatKind, string>> = { slack: 'Slack', teams: 'Teams' }

/** What the fields of a new channel are called in either chat. */
export const CHAT_FIELDS: Readonly<Record<ChatKind, Record<'name' | 'webhook' | 'secret', string>>> = {
  slack: {
    name: 'z. B. #buero',
    webhook: 'Webhook-Adresse (https://hooks.slack.com/…)',
    secret: 'Signing Secret (für /zandro, optional)',
  },
  teams: {
    name: 'z. B. Büro',
    webhook: 'Workflow-Adresse aus Teams (https://…)',
    secret: 'Sicherheitsschlüssel des ausgehenden Webhooks (für @zandro, optional)',
  },
}
