import { daysBetween, formatEur, formatIsoDate, todayIso } from '@vandrel/shared'
import type { FocusHint, ZonesStatus } from '@vandrel/shared/wire/today'
import { wholeFirm, type Session } from '../core/session'
import { titleOf, type StoredDeadline } from '../deadlines/deadlines'
import { documents, type StoredDocument } from '../documents/documents'
import { billedAmount, isActive } from '../documents/facts'
import { isUnfinished, tasks } from '../tasks/tasks'
import { zones } from '../zones/zones'

/** How many days ahead a deadline is pointed out. A discount must not fall between two weekly payment runs. */
const DAYS_AHEAD = { skonto: 8, deadline: 1 }

const DAY_WORDS = ['heute', 'morgen']

/** The hint about a deadline that is near; overdue ones need none, the client ranks them first. */
export function deadlineHint(session: Session, deadline: StoredDeadline): FocusHint | null {
  const { id, dueDate, amount, documentId } = deadline
  const kind = deadline.kind === 'skonto' ? 'skonto' : 'deadline'
  const days = daysBetween(todayIso(), dueDate)
  if (days < 0 || days > DAYS_AHEAD[kind]) return null

  const day = DAY_WORDS[days] ?? formatIsoDate(dueDate)
  const saving = kind === 'skonto' ? savingOf(documents(session).get(documentId)) : null
  const detail = saving
    ? `Bis ${day} ${waitsForYes(session, documentId) ? 'freigeben und ' : ''}bezahlen, spart ${formatEur(saving)}`
    : `Bis ${day}${amount === null ? '' : ` · ${formatEur(amount)}`}`
  const to = documentId && `/dokument/${documentId}`
  return { id: `${kind}:${id}`, kind, text: titleOf(session, deadline), detail, to }
}

const waitsForYes = (session: Session, documentId: string | null) =>
  tasks(wholeFirm(session))
    .where('documentId', documentId)
    .some((task) => task.kind === 'approve' && isUnfinished(task))

function savingOf(document: StoredDocument | undefined) {
  const percent = document?.facts.find((fact) => fact.key === 'skonto_percent' && isActive(fact))?.valueNum
  const amount = document && billedAmount(document)
  return percent && amount ? (amount * percent) / 100 : null
}

/** A zone needs a look when a paper that came through it could not be read, or was not read with certainty. */
export function zonesStatus(session: Session, all: readonly StoredDocument[]): ZonesStatus {
  const zoneWith = (status: StoredDocument['status']) =>
    all.flatMap((document) => (document.status === status && zones(session).get(document.zoneId)) || [])[0]

  const failed = zoneWith('error')
  if (failed) return { level: 'error', text: `In „${failed.name}“ ließ sich etwas nicht lesen.` }
  const doubtful = zoneWith('needs_review')
  if (doubtful) return { level: 'warn', text: `In „${doubtful.name}“ wartet etwas auf Prüfung.` }
  return { level: 'ok', text: 'Alle Ablagezonen sind bereit.' }
}
