import { todayIso } from '@vandrel/shared'
import { absences, holds, touches, type StoredAbsence } from '../absences/absences'
import { isSession, sessionIn, wholeFirm, type Firm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { documents, type StoredDocument } from '../documents/documents'
import { notify } from '../notifications/notifications'
import { sessionsIn } from './colleagues'
import { settingsOf } from './personSettings'

/** Of those entries the one that counts today for each person who is away. */
export function awayToday(entries: readonly StoredAbsence[]): StoredAbsence[] {
  const today = todayIso()
  const away = entries
    .filter((absence) => holds(absence) && touches(absence, today, today))
    // A person's last entry counts: falling sick on leave must not dismiss whom the leave names.
    .sort((one, other) => Number(!!one.substituteId) - Number(!!other.substituteId))
  return [...new Map(away.map((absence) => [absence.userId, absence])).values()]
}

export const absenceToday = (firm: Firm, userId: string): StoredAbsence | undefined =>
  awayToday(absences(wholeFirm(firm)).where('userId', userId))[0]

/**
 * Whoever an absence names covers for it, else the person's usual stand-in. Neither a guest nor who is away, too, can do
 * anything for others.
 */
export function standInDuring(
  firm: Firm,
  { userId, substituteId }: StoredAbsence,
  isAway: (userId: string) => boolean,
): string | null {
  const named = [substituteId, settingsOf(firm, userId).standInId]
  return named.find((id) => id && !isAway(id) && (sessionIn(firm, id)?.role ?? 'guest') !== 'guest') ?? null
}

/** Who is here today for a person who isn't, nor will be by the day that something is due. */
function standInToday(scope: Firm, userId: string, dueDate: string | null): string | null {
  const firm = wholeFirm(scope)
  const absence = absenceToday(firm, userId)
  if (!absence || (dueDate && absence.end && absence.end < dueDate)) return null
  return standInDuring(firm, absence, (id) => !!absenceToday(firm, id))
}

/** To whom something is given. */
export interface Assignment {
  assigneeId: string | null
  /** The colleague for whom it was meant, and who was away. */
  insteadOf?: string | null
}

/** What is new for a colleague who is away goes to their stand-in, unless that one gives it or may not know of it. */
export function assignedToday(
  firm: Firm,
  { assigneeId: userId, dueDate }: { assigneeId: string | null; dueDate: string | null },
  mayKnow: (standIn: Session) => boolean,
): Assignment {
  const isGiver = (id: string) => isSession(firm) && firm.account.id === id
  const standInId = userId && !isGiver(userId) ? standInToday(firm, userId, dueDate) : null
  const standIn = standInId && !isGiver(standInId) ? sessionIn(firm, standInId) : null
  return standIn && mayKnow(standIn)
    ? { assigneeId: standInId, insteadOf: userId }
    : { assigneeId: userId, insteadOf: null }
}

export function standsInFor({ server }: Firm, { insteadOf }: Assignment): string {
  const absent = accounts(server).get(insteadOf)
  return absent ? `in Vertretung für ${absent.name}` : ''
}

/** Whoever is away and whoever gave it hear who has got it. */
export function tellOfStandIn(firm: Firm, task: Assignment & { title: string }, href?: string) {
  if (!task.insteadOf) return
  const standIn = accounts(firm.server).get(task.assigneeId)!.name
  const tell = (userId: string, whom: string) =>
    notify(firm, userId, { kind: 'info', title: `${standIn} übernimmt ${whom}`, body: task.title, href })
  tell(task.insteadOf, 'in Vertretung für Dich')
  if (isSession(firm)) tell(firm.account.id, standsInFor(firm, task))
}

/** The first with that role, else the first of all. Whoever is away without a stand-in is asked only when all are. */
export function firstAtHand(firm: Firm, able: Session[], role: string | undefined, { id }: StoredDocument) {
  const mayKnow = (standIn: Session) => !!documents(standIn).get(id)
  const atHand = able.filter(({ account }) => {
    const isAway = absenceToday(firm, account.id)
    return !isAway || assignedToday(firm, { assigneeId: account.id, dueDate: null }, mayKnow).insteadOf
  })
  const asked = atHand.length > 0 ? atHand : able
  return asked.find((colleague) => colleague.role === role) ?? asked[0]
}

/**
 * Who decides on a paper: the person named, else one of the role, of those who may see it; null: anyone who may. This
 * server knows no superiors: whatever a team can't approve itself goes to the administration or the owner.
 */
export function approverFor(
  firm: Firm,
  { role, assigneeId }: { role: string; assigneeId?: string },
  document: StoredDocument,
  /** Those who have approved it already, and are asked again only where nobody else can. */
  before: readonly string[] = [],
): string | null {
  const able = sessionsIn(firm).filter((colleague) => documents(colleague).get(document.id))
  const named = able.find(({ account }) => account.id === assigneeId)
  const deciders = able.filter((colleague) => role !== 'member' && [role, 'owner'].includes(colleague.role))
  const others = deciders.filter(({ account }) => !before.includes(account.id))
  const asked = others.length > 0 ? others : deciders
  return (named ?? firstAtHand(firm, asked, role, document))?.account.id ?? null
}
