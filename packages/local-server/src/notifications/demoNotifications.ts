/*
 * Fills the owner's notifications with sample news from a fixed list. Each entry gives its age in
 * hours, from which the time and the read state are worked out when the demo is added, so the news
 * looks recent whenever that happens. The demo papers have to be stored before, since links are
 * found by their title.
 */
import type { NotificationItem } from '@vandrel/shared/wire/notifications'
import type { Demo } from '../core/subject'
import { documents } from '../documents/documents'
import { notifications } from './notifications'

const HOUR_MS = 3_600_000

type News = Pick<NotificationItem, 'kind' | 'title' | 'body' | 'tone' | 'forEveryone'> & {
  hoursAgo: number
  /** The title of the demo paper that it leads to. */
  paper?: string
}

/** Oldest first, as they came. */
const NEWS: News[] = [
  {
    hoursAgo: 122,
    kind: 'info',
    title: 'Inventur am Monatsende',
    body: 'Die Werkstatt bleibt am letzten Freitag ab 12 Uhr zu.',
    forEveryone: true,
  },
  {
    hoursAgo: 95,
    kind: 'deadline',
    title: 'Mahnung von Sägen-Lang',
    body: 'Die Rechnung 2093 ist noch offen.',
    tone: 'error',
    paper: 'Sägen-Lang, 1. Mahnung',
  },
  {
    hoursAgo: 70,
    kind: 'document',
    title: 'Lieferschein abgelegt',
    body: 'Brandner 40871, passt zur Bestellung 20418.',
    paper: 'Brandner 40871',
  },
  {
    hoursAgo: 22,
    kind: 'deadline',
    title: 'Zahlung bald fällig',
    body: 'Lackwerk Süd 77120',
    paper: 'Lackwerk Süd 77120',
  },
]

export function addDemoNotifications({ owner }: Demo) {
  for (const { hoursAgo, paper, ...news } of NEWS) {
    const document = documents(owner).find(({ title }) => title === paper)
    // Older than a day counts as read: the entries of 122, 95 and 70 hours are, the one of 22
    // hours is not. Without a matching paper href stays undefined.
    notifications(owner).add({
      ...news,
      href: document && `/dokument/${document.id}`,
      read: hoursAgo > 24,
      createdAt: new Date(Date.now() - hoursAgo * HOUR_MS).toISOString(),
    })
  }
}
