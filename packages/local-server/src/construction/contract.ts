import { DEFAULT_FEDERAL_STATE, addDays, holidayOn, weekdayOf } from '@vandrel/shared'
import type { CaseDetailValues } from '@vandrel/shared/wire/cases'
import { dayOfTurn } from '../calendar/events'
import { cases, visibleWithCase } from '../cases/cases'
import { companyOf } from '../company/company'
import { firmTable, type Firm } from '../core/session'
import { deadlines, type StoredDeadline } from '../deadlines/deadlines'

/* What the contract of a building project says about days. */

/** The acceptance of a project's work, under the project's id. */
interface Acceptance {
  id: string
  date: string
  warrantyEnd: string
  deadlineId: string | null
}

export const acceptances = firmTable<Acceptance>('siteAcceptances', { visibleTo: visibleWithCase })

export const detailsOf = (firm: Firm, caseId: string): CaseDetailValues =>
  cases(firm).get(caseId)?.details ?? {}

/** Where nothing is agreed, the civil code holds. */
export const isVob = (firm: Firm, caseId: string) => detailsOf(firm, caseId).vertragsart === 'VOB/B'

/** What an acceptance is demanded by. */
export const acceptanceRuleOf = (firm: Firm, caseId: string) =>
  isVob(firm, caseId) ? '§ 12 VOB/B' : '§ 640 BGB'

export const monthsAfter = (day: string, months: number) => dayOfTurn(day, 'monthly', months)!

/** "Werktage" are Monday to Saturday, without public holidays. */
export function workingDaysAfter(firm: Firm, from: string, count: number): string {
  const state = companyOf(firm).state ?? DEFAULT_FEDERAL_STATE
  let day = from
  for (let left = count; left > 0;) {
    day = addDays(day, 1)
    if (weekdayOf(day) !== 0 && !holidayOn(day, state)) left -= 1
  }
  return day
}

type DueDay = Pick<StoredDeadline, 'title' | 'caseId' | 'kind' | 'status'> & { dueDate: string | null }

/** Keeps the one deadline of a defect, a security or a device in step with it, and gives its id. */
export function keepDeadline(firm: Firm, id: string | null, { dueDate, ...details }: DueDay): string | null {
  const rows = deadlines(firm)
  const present = rows.get(id)
  if (!dueDate) {
    if (present) rows.remove(present.id)
    return null
  }
  if (present) return rows.patch(present.id, { ...details, dueDate }).id
  return rows.add({ ...details, dueDate, documentId: null, ownerId: null, amount: null, note: null }).id
}
