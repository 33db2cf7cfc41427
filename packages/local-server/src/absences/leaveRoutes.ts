/*
 * Takes a planned absence from preview through entry to decision or cancellation. Preview and
 * entry read the plan and check it with the same functions, so what the preview marks as an error
 * also refuses the entry. An entry is stored as requested or approved, depending on the firm's
 * policy and on whether a manager approves at once, and that decides who gets the message.
 * Balances are reckoned from the absences when asked for, so no route here has to update a leave
 * account.
 */
import { ABSENCE_KINDS, type AbsenceKind } from '@vandrel/shared'
import type { AbsencePreview } from '@vandrel/shared/wire/absences'
import type { Session } from '../core/session'
import type { Api } from '../core/subject'
import { isAdminRole, type Account } from '../core/tenants'
import { Input, readInput } from '../http/input'
import { forbidden, invalid } from '../http/refusal'
import { colleagueId } from '../people/colleagues'
import { log } from '../protection/auditChain'
import {
  absences,
  addAbsence,
  countedDays,
  describeAbsence,
  isLive,
  nameOf,
  rightsOn,
  sumOf,
  type Stretch,
} from './absences'
import { balanceOf } from './balances'
import { decideRequest, decisionBy, tell, tellManagers } from './decisions'
import { isSet, personMeant, PLANNED_KINDS, readStretch } from './requests'
import { policyOf } from './rules'
import { alsoAway } from './team'

type Plan = Stretch & { kind: AbsenceKind; end: string }

/**
 * The names of the two day fields are passed in because the preview's query calls them `from` and
 * `to`, the body of an entry `start` and `end`. A refusal then names the field that the caller
 * sent.
 */
function readPlan(person: Account, input: Input, first: string, last: string): Plan {
  return {
    userId: person.id,
    kind: input.oneOf('kind', PLANNED_KINDS),
    ...readStretch(input, first, last),
    startHalf: isSet(input, 'startHalf'),
    endHalf: isSet(input, 'endHalf'),
  }
}

/** Two halves of one day fit together. */
function clashes(session: Session, plan: Plan): boolean {
  // Reported absences are left out, so a sickness doesn't stand in the way of a plan for the same
  // days.
  const booked = absences(session)
    .where('userId', plan.userId)
    .filter((absence) => isLive(absence) && absence.status !== 'reported')
    .flatMap((absence) => countedDays(session, absence))
  // Shares are added up per day: half a day on top of a booked half makes 1 and passes, on top of
  // a full day 1.5 and clashes.
  return countedDays(session, plan).some(
    ({ day, share }) => share + sumOf(booked.filter((one) => one.day === day)) > 1,
  )
}

/** What would be counted. Warnings of the tone `error` are the reasons for which the plan would be refused. */
function previewOf(session: Session, person: Account, plan: Plan): AbsencePreview {
  // Only working days are counted, so a plan for a weekend alone can come out empty.
  const counted = countedDays(session, plan)
  // `remaining` has approved leave taken off already but not open requests, so these are
  // subtracted here. With 12 days remaining, 3 requested and 5 in this plan, 4 are left.
  const leftAfter = (year: string) => {
    const { remaining, requested } = balanceOf(session, person, Number(year))
    return remaining - requested - sumOf(counted.filter(({ day }) => day.startsWith(year)))
  }
  // The year of the start goes in first, so `balances[0]` belongs to it even if no day is counted.
  // A plan from 29 December to 3 January can touch two accounts, and `balanceAfter` then shows the
  // old year's.
  const years = new Set([plan.start, ...counted.map(({ day }) => day)].map((day) => day.slice(0, 4)))
  const balances = plan.kind === 'vacation' ? [...years].map(leftAfter) : []
  const others = alsoAway(session, plan)

  const warnings: AbsencePreview['warnings'] = []
  const warn = (code: string, tone: 'info' | 'warning' | 'error', text: string) =>
    warnings.push({ code, tone, text })
  if (counted.length === 0) warn('no_workdays', 'error', 'In diesem Zeitraum liegt kein Arbeitstag.')
  if (clashes(session, plan)) warn('clash', 'error', 'Für diese Tage ist schon etwas eingetragen.')
  else if (others) warn('overlap', 'warning', `${others}.`)
  // Too little leave is only a warning, so the plan can still be entered and a manager may decide
  // on it.
  if (balances.some((left) => left < 0)) warn('balance', 'warning', 'Der Resturlaub reicht dafür nicht.')
  if (balances.length > 1) warn('next_year', 'info', 'Die Tage im neuen Jahr zählen zu dessen Urlaubskonto.')
  return { days: sumOf(counted), balanceAfter: balances[0] ?? null, warnings }
}

export function leaveRoutes(api: Api) {
  // Stores nothing. A missing day or an end before the start is refused while the plan is read, so
  // warnings arise only for well-formed plans.
  api.get('/absences/preview', (c) => {
    const { session } = c.var
    const person = personMeant(session, c.req.query('userId'))
    return c.json(previewOf(session, person, readPlan(person, new Input(c.req.query()), 'from', 'to')))
  })

  api.post('/absences', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const person = personMeant(session, input.optionalText('userId'))
    const plan = readPlan(person, input, 'start', 'end')
    const approvesNow = isSet(input, 'approveNow')
    if (approvesNow && !isAdminRole(session.role)) throw forbidden()
    // The check runs again on the server because an entry can arrive without a preview, or after
    // other days were booked since.
    const obstacle = previewOf(session, person, plan).warnings.find(({ tone }) => tone === 'error')
    if (obstacle) throw invalid('start', obstacle.text)

    // A kind that the policy doesn't list is approved at once, without anybody recorded as having
    // decided. `approveNow` skips the wait for listed kinds and records the manager.
    const waits = !approvesNow && policyOf(session).approvalKinds.includes(plan.kind)
    const absence = addAbsence(session, {
      ...plan,
      status: waits ? 'requested' : 'approved',
      note: input.optionalText('note', { label: 'Die Bemerkung' }) ?? '',
      substituteId: colleagueId(session, input.optionalText('substituteId'), 'substituteId'),
      ...(approvesNow && decisionBy(session)),
    })
    if (approvesNow) log(session, `Abwesenheit von ${person.name} eingetragen`)
    const { label } = ABSENCE_KINDS[plan.kind]
    if (waits) tellManagers(session, `${label} beantragt`, absence)
    else tell(session, [person.id], `${label} für Dich eingetragen`, absence)
    return c.json({ absence: describeAbsence(session, absence) }, 201)
  })

  api.post('/absences/:id/decide', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const note = input.optionalText('note', { label: 'Die Begründung' })
    const absence = decideRequest(session, c.req.param('id'), input.flag('approve'), note)
    return c.json(describeAbsence(session, absence))
  })

  api.post('/absences/:id/cancel', (c) => {
    const { session } = c.var
    const found = absences(session).require(c.req.param('id'))
    if (!rightsOn(session, found).canCancel) throw forbidden('Diesen Eintrag kannst Du nicht stornieren.')
    // The record stays and only changes its status.
    const absence = absences(session).patch(found.id, { status: 'cancelled' })
    log(session, `Abwesenheit von ${nameOf(session, absence.userId)} storniert`)
    const { label } = ABSENCE_KINDS[absence.kind]
    // Whoever cancels for somebody else informs that person; whoever cancels their own entry
    // informs the managers. The wording depends on the status before the change, so it is read
    // from `found`: an open request is withdrawn, anything else cancelled.
    if (absence.userId !== session.account.id) tell(session, [absence.userId], `${label} storniert`, absence)
    else
      tellManagers(
        session,
        `${label} ${found.status === 'requested' ? 'zurückgezogen' : 'storniert'}`,
        absence,
      )
    return c.json(describeAbsence(session, absence))
  })
}
