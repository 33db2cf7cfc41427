/*
 * Deletes a record once its retention has run out. removePerson checks the date first, then
 * removes reminders, entries, round answers, the parent link and the record within one logged
 * step. The pictures leave the disk only after that step has returned.
 */
import { rmSync } from 'node:fs'
import { formatIsoDate, todayIso } from '@vandrel/shared'
import { wholeFirm, type Session } from '../core/session'
import { deadlines } from '../deadlines/deadlines'
import { Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { retentionOf } from './describeRecord'
import { closeParentLink } from './parentLinks'
import { entriesOf, persons, recordEntries, type StoredPerson } from './records'
import { returnRounds } from './rounds'

/** Deletes a record with all that belongs to it. The log keeps the pseudonym alone. */
export function removePerson(session: Session, person: StoredPerson) {
  const { until } = retentionOf(session, person)
  // ISO dates compare as text, and the last day still counts: an until of 2027-03-01 refuses on
  // that day and lets go on 2027-03-02.
  if (until >= todayIso())
    throw new Refusal(409, 'retention', `Diese Akte muss bis ${formatIsoDate(until)} aufbewahrt werden.`)

  const entries = entriesOf(session, person)
  const reminders = deadlines(wholeFirm(session))
  logged(session, `Akte ${person.pseudonym} nach Ablauf der Aufbewahrung gelöscht`, () => {
    for (const { id, deadlineId } of entries) {
      if (deadlineId) reminders.remove(deadlineId)
      recordEntries(session).remove(id)
    }
    for (const { id, answers } of returnRounds(session).list()) {
      const { [person.id]: removed, ...others } = answers
      if (removed) returnRounds(session).patch(id, { answers: others }) // it names a parent
    }
    closeParentLink(session, person.id)
    persons(session).remove(person.id)
  })
  // The ids come from the list read before the removal; force accepts a picture that is already
  // gone.
  for (const { id } of entries.filter(({ photoMime }) => photoMime))
    rmSync(session.server.files.original(id), { force: true })
}
