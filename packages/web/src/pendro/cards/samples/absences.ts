/*
 * Samples of the absences card as a team view, as a balance and with a range that has no answer.
 */
import type { AbsencesCardData } from '@vandrel/shared/wire/timeCards'
import { balanceOf, teamRangeOf } from '../../../testing/absences'
import type { CardSamples } from '../sampleKit'

const card: AbsencesCardData = {
  id: 'absences',
  kind: 'absences',
  mode: 'team',
  from: '2026-03-30',
  to: '2026-04-30',
}
/**
 * The card's range ends on 30 April, but the team answer covers 14 days up to 12 April and holds
 * for that query only.
 */
const answers = {
  'GET /api/absences/team?from=2026-03-30&to=2026-04-12': teamRangeOf(),
  'GET /api/absences/balance?year=2026': balanceOf({ sickCredited: 2 }),
}

export const samples = {
  team: { card, answers },
  nobodyAway: { card: { ...card, userIds: ['miriam'] }, answers },
  balance: { card: { ...card, mode: 'balance' }, answers },
  notLoaded: { card: { ...card, from: '2026-05-04', to: '2026-05-04' } },
} satisfies CardSamples<AbsencesCardData>
