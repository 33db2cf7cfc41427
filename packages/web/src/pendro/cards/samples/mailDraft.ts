/*
 * Shows a mail draft that can be saved and then sent, and one that lacks a recipient.
 */
import type { MailDraftCardData } from '@vandrel/shared/wire/cards'
import type { MailDraft } from '@vandrel/shared/wire/mail'
import type { CardSamples } from '../sampleKit'

const card: MailDraftCardData = {
  id: 'mail',
  kind: 'mail_draft',
  to: 'anna.hofer@post.example',
  subject: 'Abnahme Ihrer Küche',
  body: 'Guten Tag Frau Hofer,\n\nmorgen setzen wir die Arbeitsplatte und schließen die Geräte an. Passt Ihnen die Abnahme am Dienstag, 17.03., um 16 Uhr?\n\nFreundliche Grüße\nMiriam Kessler',
  attachmentIds: ['protocol'],
}

/**
 * The id is also part of the send path below, so the two must match.
 */
export const draft: MailDraft = {
  id: 'draft-1',
  to: [card.to],
  cc: [],
  webLink: 'https://outlook.example/drafts/1',
  missing: [],
}

/**
 * The missing recipient is a single space, which counts as true in a plain check and is only
 * noticed after trimming.
 */
export const samples = {
  ready: {
    card,
    answers: {
      'POST /api/mail/drafts': draft,
      'POST /api/mail/drafts/draft-1/send': { sentAt: '2026-03-12T08:14:00Z' },
    },
  },
  withoutRecipient: { card: { ...card, id: 'unaddressed', to: ' ', body: 'Guten Tag,', attachmentIds: [] } },
} satisfies CardSamples
