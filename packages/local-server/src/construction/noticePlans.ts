/*
 * Works out which deadlines a letter sets going, as plain data for the caller to use. The kind of
 * the request selects a plan from a table, and the plan derives its days from today, from the
 * request's date or from a planned start. Contract type and open securities of the project feed
 * into the plans for an acceptance.
 */
import { addDays, todayIso, type VobNoticeKind } from '@vandrel/shared'
import type { BauNoticePlan, BauNoticeRequest } from '@vandrel/shared/wire/construction'
import type { Session } from '../core/session'
import { acceptanceRuleOf, isVob, monthsAfter, workingDaysAfter } from './contract'
import { returnAfter, securities } from './securities'

type Deadlines = BauNoticePlan['deadlines']
/** Every letter is about a day; without one, today. */
export type DatedRequest = BauNoticeRequest & { date: string }

type Plan = (session: Session, caseId: string, request: DatedRequest) => Deadlines

/**
 * Counted from today, not from the day the letter is about, which may be long past.
 */
const DAYS_TO_ANSWER = 7
/** § 13 Abs. 4 VOB/B and § 634a BGB. */
const WARRANTY_YEARS = { vob: 4, bgb: 5 }

const askAgain = (title: string): Deadlines => [
  {
    kind: 'reminder',
    due: addDays(todayIso(), DAYS_TO_ANSWER),
    title,
    rule: 'Eine Woche nach dem Schreiben nachfassen.',
  },
]

/**
 * Counted in months from the acceptance: 12 * 4 = 48 under VOB, 12 * 5 = 60 under BGB.
 */
export const warrantyEndOf = (session: Session, caseId: string, accepted: string) =>
  monthsAfter(accepted, 12 * WARRANTY_YEARS[isVob(session, caseId) ? 'vob' : 'bgb'])

/** The days that a letter of each kind sets going. */
const PLANS: Record<Exclude<VobNoticeKind, 'maengel'>, Plan> = {
  behinderung: () => askAgain('Behinderung: Antwort des Auftraggebers'),
  bedenken: () => askAgain('Bedenken: Entscheidung des Auftraggebers'),
  // With a start date the price has to be settled by that very day; without one there is only the
  // reminder after a week.
  nachtrag: (_session, _caseId, { start }) =>
    start
      ? [
          {
            kind: 'custom',
            due: start,
            title: 'Mehrkosten vereinbaren',
            rule: '§ 2 Abs. 6 VOB/B: bevor die Arbeit beginnt.',
          },
        ]
      : askAgain('Mehrkosten: Antwort des Auftraggebers'),
  // Working days are counted for this session's firm, unlike the plain calendar days of the other
  // reminders.
  stundenlohn: (session) => [
    {
      kind: 'reminder',
      due: workingDaysAfter(session, todayIso(), 6),
      title: 'Stundenlohnzettel: unterschrieben zurück?',
      rule: '§ 15 Abs. 3 VOB/B: Nach 6 Werktagen ohne Einwand gilt er als anerkannt.',
    },
  ],
  // A demand gives one appointment, counted from the later of today and the given date; ISO dates
  // compare correctly as strings. A confirmed acceptance gives the warranty end and one entry for
  // each security that has neither a due date nor been returned, so a date already set is not
  // planned twice.
  abnahme: (session, caseId, { date, abnahme }) =>
    abnahme === 'verlangt'
      ? [
          {
            kind: 'appointment',
            // They run from the demand, however long the work has been done.
            due: workingDaysAfter(session, date > todayIso() ? date : todayIso(), 12),
            title: 'Abnahme durchführen',
            rule: `${acceptanceRuleOf(session, caseId)}: binnen 12 Werktagen.`,
          },
        ]
      : [
          ...securities(session)
            .where('caseId', caseId)
            .filter(({ returnDue, returnedAt }) => !returnDue && !returnedAt)
            .map((security) => ({ kind: 'custom', ...returnAfter(session, security, date) })),
          {
            kind: 'custom',
            due: warrantyEndOf(session, caseId, date),
            title: 'Gewährleistung endet',
            rule: isVob(session, caseId)
              ? '§ 13 Abs. 4 VOB/B: 4 Jahre nach der Abnahme.'
              : '§ 634a BGB: 5 Jahre nach der Abnahme.',
          },
        ],
}

/**
 * The table's type leaves out this one kind, so it has to be caught before the lookup. A new kind
 * of letter will not compile until it has a plan.
 */
export const deadlinesAfter: Plan = (session, caseId, request) =>
  request.kind === 'maengel' ? [] : PLANS[request.kind](session, caseId, request)
