/*
 * Keeps the firm's evening check of the deadlines due on a day, and reminds its professionals of
 * it. Reading a day joins the entries the person may see with a count over the whole firm;
 * confirming it stores that count beside the name, time and note. The reminder looks at the stored
 * checks and counts afresh, so an early confirmation doesn't silence it if something is open
 * again.
 */
import { holidayOn, isWeekend, todayIso } from '@vandrel/shared'
import type { OutgoingCheckDay, OutgoingCheckEntry } from '@vandrel/shared/wire/law'
import { everybody, firmTable, wholeFirm, type Firm, type Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'
import { notify } from '../notifications/notifications'
import { appliedPacks } from '../packs/packs'
import { logged } from '../protection/auditChain'
import { berlinTimestamp, nextRun } from '../schedules/cadence'
import { entriesOf, isInBook } from './deadlineBook'
import { readDay } from './readDeadline'
import { lawSettingsOf, lawyerIdsOf, reckoningRules } from './settings'

const outgoingChecks = firmTable<OutgoingCheckEntry & { id: string; day: string }>('outgoingChecks', {
  visibleTo: everybody,
})

/** Also those in files that the person may not see: whoever confirms the day does so for the firm. */
function countOpen(scope: Firm, day: string) {
  const firm = wholeFirm(scope)
  return deadlines(firm)
    .where('dueDate', day)
    .filter(isInBook(firm))
    .filter(({ status }) => status === 'open').length
}

/**
 * `open` can be larger than the number of open entries in `items`, because it also counts
 * deadlines in files hidden from this person. Deadlines already done stay in `items`; only struck
 * ones are left out.
 */
export function outgoingCheckOf(session: Session, day: string): OutgoingCheckDay {
  const items = entriesOf(session).filter(
    ({ deadline, legal }) => legal?.state !== 'gestrichen' && deadline.dueDate === day,
  )
  return {
    day,
    dueAfter: lawSettingsOf(session).outgoingCheckTime,
    open: countOpen(session, day),
    items,
    checks: outgoingChecks(session)
      .where('day', day)
      .map(({ by, at, openCount, note }) => ({ by, at, openCount, note })),
  }
}

/**
 * A day can be confirmed more than once: each call adds an entry, and none replaces an earlier
 * one.
 */
export function recordOutgoingCheck(session: Session, input: Input): OutgoingCheckDay {
  const day = readDay(input, 'day')
  // ISO days sort as text in the order of the calendar, so "2026-03-12" is refused on 2026-03-11,
  // while today itself passes.
  if (day > todayIso()) throw invalid('day', 'Dieser Tag ist noch nicht gewesen.')
  const note = input.optionalText('note', { label: 'Der Vermerk', max: 2000 })
  // Counted here and not taken from the input, so the record tells what was open at that moment.
  const { open: openCount } = outgoingCheckOf(session, day)
  // A missing note counts as length 0. With nothing open, no note is needed.
  if (openCount > 0 && (note ?? '').length < 3)
    throw invalid('note', 'Schreib dazu, was aus den offenen Fristen wird.')
  const entry = { day, by: { name: session.account.name }, at: berlinTimestamp(), openCount, note }
  logged(session, 'Ausgangskontrolle festgehalten', () => outgoingChecks(session).add(entry))
  return outgoingCheckOf(session, day)
}

/** The days on which the reminder has gone out. */
const reminders = firmTable<{ id: string }>('outgoingReminders', { visibleTo: everybody })

/** Reminds the professionals on a working day, once, from the firm's time on. */
export function remindOfOutgoingCheck(firm: Firm) {
  const today = todayIso()
  if (!appliedPacks(firm).get('kanzlei') || reminders(firm).get(today)) return
  if (isWeekend(today) || holidayOn(today, reckoningRules(firm).state)) return
  // Looked for from midnight on, so that today's time is found even after it has passed.
  const dueAt = nextRun(
    { kind: 'daily', time: lawSettingsOf(firm).outgoingCheckTime },
    new Date().setHours(0, 0, 0, 0),
  )
  if (Date.parse(dueAt) > Date.now()) return
  // A deadline may have been entered or reopened since somebody confirmed the day.
  const isConfirmed = outgoingChecks(firm).where('day', today).length > 0
  // Leaves before the day is marked: if a deadline is reopened at 17:00, a later run can still
  // remind.
  if (isConfirmed && countOpen(firm, today) === 0) return

  // From here on every further run of this day ends at the check above.
  reminders(firm).put({ id: today })
  for (const userId of lawyerIdsOf(firm)) {
    notify(firm, userId, {
      kind: 'deadline',
      title: isConfirmed
        ? 'Ausgangskontrolle: Heute ist noch etwas offen'
        : 'Ausgangskontrolle für heute steht aus',
      body: 'Ist alles, was heute rausmuss, mit Nachweis erledigt?',
      href: '/fristenbuch?ansicht=ausgang',
    })
  }
}
