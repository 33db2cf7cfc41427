/*
 * Serves the firm's absence rules, the working profiles of its people and their leave accounts.
 * Rules and profiles are written from a full set of fields, while changes to a leave account are
 * merged into what it held. Balances aren't stored, so the routes that change an account answer
 * with one reckoned afresh. Anyone may read the rules and their own balance; the rest needs an
 * admin.
 */
import { federalStates } from '@vandrel/shared'
import type { ProfileChanges } from '@vandrel/shared/wire/absences'
import { requireAdmin, type Api } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { invalid } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { balanceOf, changeLeaveAccount, keepNotice } from './balances'
import { optionalDay, personMeant, PLANNED_KINDS, readNumber, readYear } from './requests'
import { describeProfile, policies, policyOf, profiles, staffOf } from './rules'

/**
 * Sunday is 0 but comes last. Filtering this list by the chosen days also sorts them and drops
 * duplicates and unknown values: 0, 3, 3, 9 becomes 3, 0.
 */
const MONDAY_FIRST = [1, 2, 3, 4, 5, 6, 0]
const STATE_CODES = federalStates.map(({ code }) => code)

function readProfile(input: Input): ProfileChanges {
  const chosen = input.values.weekdays
  const weekdays = Array.isArray(chosen) ? MONDAY_FIRST.filter((day) => chosen.includes(day)) : []
  if (weekdays.length === 0) throw invalid('weekdays', 'Bitte wähle mindestens einen Arbeitstag.')
  const [startDate, endDate] = [optionalDay(input, 'startDate'), optionalDay(input, 'endDate')]
  // Leaving on the day of joining is accepted, and with either date missing there is nothing to
  // compare.
  if (startDate && endDate && endDate < startDate)
    throw invalid('endDate', 'Der Austritt liegt vor dem Eintritt.')
  // For `annualDays`, null means the firm's default scaled to the working week, while 0 is a real
  // entitlement of no days. Leaving the field out is refused.
  return {
    annualDays: input.values.annualDays === null ? null : readNumber(input, 'annualDays', 0, 366),
    weekdays,
    state: input.optionalText('state') && input.oneOf('state', STATE_CODES),
    startDate,
    endDate,
  }
}

/** The firm's rules, each person's profile, and the leave accounts. */
export function settingsRoutes(api: Api) {
  api.get('/absences/settings', (c) => c.json(policyOf(c.var.session)))

  api.put('/absences/settings', requireAdmin, async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    // The range is checked before rounding. As both bounds are whole, the result can't leave it:
    // 2.6 is kept as 3, but 4.4 is refused where the maximum is 4.
    const whole = (name: string, max: number) => Math.round(readNumber(input, name, 1, max))
    // Unknown words among `approvalKinds` are dropped, and with an empty list no kind waits for
    // approval. Setting `updatedAt` also clears `needsReview` in balances that rest on the firm's
    // default.
    policies(session).put({
      id: session.tenant.id,
      defaultAnnualDays: readNumber(input, 'defaultAnnualDays', 0, 366),
      approvalKinds: input
        .texts('approvalKinds')
        .flatMap((word) => PLANNED_KINDS.filter((kind) => kind === word)),
      teamVisibility: input.oneOf('teamVisibility', ['vacation_visible', 'absent_only']),
      overlapWarnAt: whole('overlapWarnAt', 10_000),
      certificateAfterDays: whole('certificateAfterDays', 4),
      sickRetentionYears: whole('sickRetentionYears', 10),
      updatedAt: new Date().toISOString(),
    })
    return c.json(policyOf(session))
  })

  api.get('/absences/profiles', requireAdmin, (c) =>
    c.json(staffOf(c.var.session).map((person) => describeProfile(c.var.session, person))),
  )

  api.put('/absences/profiles/:userId', requireAdmin, async (c) => {
    const { session } = c.var
    const person = personMeant(session, c.req.param('userId'))
    profiles(session).put({ id: person.id, ...readProfile(await readInput(c)) })
    return c.json(describeProfile(session, person))
  })

  api.get('/absences/balance', (c) => {
    const { session } = c.var
    return c.json(
      balanceOf(session, personMeant(session, c.req.query('userId')), readYear(c.req.query('year'))),
    )
  })

  api.get('/absences/balances', requireAdmin, (c) => {
    const year = readYear(c.req.query('year'))
    // Counting from the last day of the year before keeps people in the list who left during the
    // year: for 2025, somebody whose last day was 28 February still appears.
    const staff = staffOf(c.var.session, `${year - 1}-12-31`)
    return c.json(staff.map((person) => balanceOf(c.var.session, person, year)))
  })

  api.put('/absences/balances/:userId/:year', requireAdmin, async (c) => {
    const { session } = c.var
    const person = personMeant(session, c.req.param('userId'))
    const year = readYear(c.req.param('year'))
    const input = await readInput(c)
    const carryoverDays = readNumber(input, 'carryoverDays', 0, 366)
    const carryoverExpires = optionalDay(input, 'carryoverExpires')
    // Must be reckoned before the account changes, as it shows which values the form merely sent
    // back.
    const before = balanceOf(session, person, year)
    // A carryover stored as a number no longer follows the year before. If 5 was reckoned and 5
    // comes back, the account keeps its null and later changes to last year still count; a 3 is
    // stored as entered. The expiry is stored along with entered days, because its default depends
    // on them.
    const areDaysEntered = carryoverDays !== before.carryoverDays
    changeLeaveAccount(session, person.id, year, {
      // The form sends back what was reckoned, too.
      ...(areDaysEntered && { carryoverDays }),
      ...((areDaysEntered || carryoverExpires !== before.carryoverExpires) && { carryoverExpires }),
      adjustmentDays: readNumber(input, 'adjustmentDays', -366, 366),
      adjustmentNote: input.optionalText('adjustmentNote', { label: 'Der Grund', max: 300 }) ?? '',
      longIllnessReview: input.flag('longIllnessReview'),
      contractClause: input.optionalText('contractClause', { label: 'Die Klausel', max: 1000 }),
    })
    return c.json(balanceOf(session, person, year))
  })

  api.post('/absences/balances/:userId/:year/notice', requireAdmin, async (c) => {
    const { session } = c.var
    const person = personMeant(session, c.req.param('userId'))
    const year = readYear(c.req.param('year'))
    const text = (await readInput(c)).text('text', { label: 'Der Hinweis', max: 2000 })
    // Keeps the notice as proof before the person is notified. It can also move the day on which
    // the carryover lapses, so the balance is reckoned only afterwards.
    keepNotice(session, person, year, text)
    notify(session, person.id, {
      kind: 'info',
      title: 'Hinweis auf Deinen Resturlaub',
      body: text,
      href: '/einstellungen/abwesenheiten',
    })
    return c.json(balanceOf(session, person, year))
  })
}
