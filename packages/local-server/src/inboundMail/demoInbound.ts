/*
 * Gives the demo owner's firm four sample inbound mails, after setting which senders its address
 * admits. One invoice letter is built first and shared by all attachments. Two mails point at
 * documents found by the start of their title, so the firm's address and the demo documents must
 * exist before this runs.
 */
import type { Demo } from '../core/subject'
import { FIRMS } from '../demo/letterheads'
import { invoice } from '../demo/paperKinds'
import { addresses, FIRM } from './addresses'
import { documentTitled, inboundMails } from './inboundMails'

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()

/** One mail waits for a decision; the others have become papers, or not. */
export function addDemoInbound({ owner }: Demo) {
  // The list must not be empty: accepting a mail with the wish to remember its sender adds only to
  // a list that has entries.
  addresses(owner).patch(FIRM, { allowSenders: ['@brandner.example', '@stadtwerke-nord.example'] })

  const { letter } = invoice({
    title: '',
    from: FIRMS.huber,
    number: '20561',
    daysAgo: 1,
    positions: [
      ['Oberfräse 1400 W mit Absaugung', 1, 'Stk', 389],
      ['Nutfräser HW 8 mm', 3, 'Stk', 24.5],
    ],
  })
  // The constant assertion makes these empty lists readonly, so the add call below puts in fresh
  // ones before the details of each mail.
  const plain = {
    zoneId: null,
    status: 'filed',
    documentId: null,
    skipped: [],
    detail: '',
    text: '',
    letters: [],
  } as const
  const mail = (name: string) => ({ name, letter })
  // Null if no title starts this way; the mail then counts as one without a document.
  const brandner = documentTitled(owner, 'Brandner 2026')
  const power = documentTitled(owner, 'Stadtwerke Nord')

  for (const details of [
    {
      subject: 'Rechnung 20561, Oberfräse',
      sender: 'rechnung@werkzeug-huber.example',
      receivedAt: hoursAgo(3),
      status: 'held' as const,
      text: 'Guten Tag,\n\nanbei die Rechnung zu Ihrer Abholung von gestern.\n\nViele Grüße\nKarin Huber',
      letters: [mail('Rechnung 20561.pdf')],
    },
    {
      subject: 'Ihre Rechnung von Brandner Holzhandel',
      sender: 'rechnung@brandner.example',
      receivedAt: hoursAgo(22),
      documentId: brandner,
      letters: [mail('Rechnung.pdf')],
      skipped: [{ name: 'logo.gif', reason: 'Zu klein für einen Beleg' }],
    },
    {
      subject: 'Sie haben gewonnen',
      sender: 'glueck@preisbote.example',
      receivedAt: hoursAgo(50),
      status: 'rejected' as const,
      detail: 'abgelehnt',
    },
    {
      subject: 'Abschlag Strom',
      sender: 'service@stadtwerke-nord.example',
      receivedAt: hoursAgo(75),
      documentId: power,
      letters: [mail('Abschlag.pdf')],
    },
  ])
    inboundMails(owner).add({ ...plain, skipped: [], letters: [], ...details })
}
