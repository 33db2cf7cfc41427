/*
 * Shows a week of calendar entries and a day without any, both counted from today. The dates are
 * worked out once on loading and go into the card, the entries and the answer's path alike.
 */
import { addDays, todayIso } from '@vandrel/shared'
import type { EventsCardData } from '@vandrel/shared/wire/timeCards'
import { entryOf, rangeOf } from '../../../testing/calendar'
import type { CardSamples } from '../sampleKit'

const from = todayIso()
/**
 * Six days on makes seven with both ends counted: the 12th to the 18th.
 */
const to = addDays(from, 6)

/**
 * Not in order of time: the entry for the last day comes first, and the deadline has a date
 * without a time.
 */
const week = [
  entryOf('Wochenbericht', `${to}T16:00`, undefined, { kind: 'schedule', href: '/zeitplan' }),
  entryOf('Aufmaß Praxis Lindner', `${from}T09:30`, `${from}T11:00`, { detail: 'Marktstraße 3' }),
  entryOf('Banktermin', `${addDays(from, 1)}T13:00`, undefined, { detail: 'Leasing', source: 'outlook' }),
  entryOf('Skonto Brandner', from, undefined, {
    kind: 'deadline',
    tone: 'warning',
    detail: '32,30 €',
    href: '/dokument/brandner',
    link: { route: 'dokument', params: { id: 'brandner' } },
  }),
]

const card: EventsCardData = { id: 'events', kind: 'events', from, to }

/**
 * The path repeats the card's range exactly, so the free day needs its own key with `from` twice.
 */
export const samples = {
  week: {
    card: { ...card, title: 'Deine Woche' },
    answers: { [`GET /api/calendar?from=${from}&to=${to}`]: rangeOf(from, to, week) },
  },
  free: {
    card: { ...card, to: from },
    answers: { [`GET /api/calendar?from=${from}&to=${from}`]: rangeOf(from, from) },
  },
} satisfies CardSamples<EventsCardData>
