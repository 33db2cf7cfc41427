/*
 * Fills a firm with two example rounds, one asking for money and one for consent, each already
 * answered by some families. Creation days and due dates are reckoned from the moment of the call,
 * so the rounds look current whenever it runs. Answers are keyed by child id, which is looked up
 * by name; the children's records must therefore be in the firm before this is called. Each call
 * adds both rounds again.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { Firm } from '../core/session'
import { childrenOf } from './records'
import { returnRounds } from './rounds'

/** A trip that some parents have agreed to, and money for a group's theatre visit. */
export function addDemoRounds(firm: Firm) {
  // The name must match exactly. A child that isn't there makes this throw, so a renamed demo
  // child shows up at once.
  const idOf = (name: string) => childrenOf(firm).find((child) => child.name === name)!.id
  // 86,400,000 ms are one day of 24 hours.
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()

  // `via` is null where no link was used and 'link' where the answer came by the parents' page.
  returnRounds(firm).add({
    kind: 'geld',
    title: 'Theaterbesuch der Igelgruppe',
    text: 'Die Igelgruppe fährt ins Figurentheater. Bitte gib Deinem Kind das Geld in einem Umschlag mit.',
    dueDate: addDays(todayIso(), 12),
    amount: 7.5,
    group: 'Igelgruppe',
    translations: {},
    createdAt: daysAgo(5),
    answers: {
      [idOf('Ben Kurz')]: { status: 'bezahlt', answeredBy: 'Nadine Schröter', via: null },
      [idOf('Elif Aksoy')]: { status: 'gelesen', answeredBy: 'Derya Aksoy', via: 'link' },
    },
  })
  returnRounds(firm).add({
    kind: 'einverstaendnis',
    title: 'Ausflug in den Wildpark',
    text: 'Wir fahren mit dem Bus in den Wildpark und sind um 15 Uhr zurück. Bitte zieh Deinem Kind feste Schuhe an und gib ihm ein Frühstück mit.\n\nDarf Dein Kind mitfahren?',
    dueDate: addDays(todayIso(), 6),
    amount: null,
    group: null,
    translations: {
      tr: 'Otobüsle yaban hayatı parkına gidiyoruz ve saat 15.00’te döneceğiz. Lütfen çocuğunuza sağlam ayakkabı giydirin ve yanına kahvaltı verin.\n\nÇocuğunuz katılabilir mi?',
    },
    createdAt: daysAgo(3),
    answers: {
      [idOf('Ben Kurz')]: { status: 'zugestimmt', answeredBy: 'Andrea Kurz', via: 'link' },
      [idOf('Sofiia Melnyk')]: { status: 'abgelehnt', answeredBy: 'Iryna Melnyk', via: 'link' },
      [idOf('Theo Lindner')]: { status: 'zugestimmt', answeredBy: 'Nadine Schröter', via: null },
    },
  })
}
