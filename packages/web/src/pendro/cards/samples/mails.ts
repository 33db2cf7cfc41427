/*
 * Shows mails looked up by their ids: two found, one gone, one slow and one failing. A mail that
 * is gone gets a normal reply with an empty list, not an error.
 */
import type { MailsCardData } from '@vandrel/shared/wire/cards'
import type { MailMessage } from '@vandrel/shared/wire/mail'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'

/**
 * Counts back from the moment of loading, so 30 hours is 108,000,000 ms and the mail stays a day
 * old.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()

const items: MailMessage[] = [
  {
    id: 'hofer',
    from: { name: 'Anna Hofer', address: 'anna.hofer@post.example' },
    subject: 'Termin für die Abnahme',
    preview: 'Guten Tag Frau Kessler, am Dienstag passt es uns ab 16 Uhr. Sagen Sie kurz Bescheid?',
    receivedAt: hoursAgo(1),
    isRead: false,
    hasAttachments: false,
    filedDocumentId: null,
  },
  {
    id: 'vogt',
    from: { name: '', address: 'rechnung@vogt.example' },
    subject: '',
    preview: 'Anbei unsere Rechnung 4410.',
    receivedAt: hoursAgo(30),
    isRead: true,
    hasAttachments: true,
    filedDocumentId: 'invoice-2',
  },
]

/**
 * `join()` puts commas between the ids, so 'hofer,vogt' is both the card id and the query. The
 * order of the ids therefore matters for finding the answer.
 */
function sample(messageIds: string[], answer: unknown, folder?: string) {
  const card: MailsCardData = { id: messageIds.join(), kind: 'mails', messageIds, folder }
  return { card, answers: { [`GET /api/mail/messages?ids=${messageIds.join()}`]: answer } }
}

export const samples = {
  found: sample(['hofer', 'vogt'], { items }, 'Posteingang'),
  gone: sample(['deleted'], { items: [] }),
  loading: sample(['slow'], NO_ANSWER),
  failed: sample(['trouble'], SERVER_TROUBLE),
} satisfies CardSamples
