/*
 * Sends a document round a fixed list of stations, one after the other, each of which approves or
 * refuses it. The decision isn't stored here: each station points to an approval task, and its
 * state is read from there whenever it is needed. A decision doesn't move the circulation by
 * itself; `moveOn` has to be called, and it asks the next station or ends the round. Cancelling
 * also closes the task that is still open.
 */
import type { Circulation, StationKind } from '@vandrel/shared/wire/mailroom'
import { firmTable, sessionIn, together, wholeFirm, type Session } from '../core/session'
import { accounts } from '../core/tenants'
import { visibleWithDocument, type StoredDocument } from '../documents/documents'
import { groups } from '../groups/groups'
import { Refusal } from '../http/refusal'
import { standsInFor } from '../people/standIns'
import { requestApproval, requireApprover } from '../tasks/approvals'
import { tasks } from '../tasks/tasks'

interface Station {
  kind: StationKind
  id: string
  name: string
  /** The approval that it is asked for, once it is its turn. */
  taskId: string | null
}

interface StoredCirculation extends Pick<Circulation, 'id' | 'documentId' | 'title' | 'status'> {
  stations: Station[]
  /**
   * Index into `stations`. Those behind it have not been asked yet and have no task.
   */
  current: number
}

export const circulations = firmTable<StoredCirculation>('circulations', {
  missing: 'Diesen Umlauf gibt es nicht.',
  visibleTo: visibleWithDocument,
})

/**
 * Any other task status, or a task that can't be found, counts as still open.
 */
const DECISIONS: Partial<Record<string, string>> = { approved: 'mitgezeichnet', rejected: 'abgelehnt' }

function decisionOf(session: Session, { taskId }: Station) {
  if (!taskId) return 'wartet'
  // The task is looked up in the whole firm, so the answer doesn't hang on whether the viewer may
  // see that task.
  return DECISIONS[tasks(wholeFirm(session)).get(taskId)?.status ?? ''] ?? 'offen'
}

export function describeCirculation(session: Session, circulation: StoredCirculation): Circulation {
  const { id, documentId, title, status, current, stations } = circulation
  const stationen = stations.map((station) => ({
    kind: station.kind,
    id: station.id,
    name: station.name,
    status: decisionOf(session, station),
  }))
  // Needs at least one station. Waiting and open are not among the decisions, so both hold the
  // circulation where it is.
  const hasDecided = Object.values(DECISIONS).includes(stationen[current]!.status)
  return {
    id,
    documentId,
    title,
    status,
    stationen,
    aktuell: current,
    weiterMoeglich: status === 'laeuft' && hasDecided,
  }
}

type Paper = Pick<StoredCirculation, 'documentId' | 'title'>

/**
 * Used both to check a station beforehand and to ask it, so the two can't differ. Either a person
 * or a group is set, depending on the kind.
 */
const requestFor = ({ documentId, title }: Paper, { kind, id }: Station) => ({
  title: `Mitzeichnung: ${title}`,
  detail: 'Der Entwurf geht erst weiter, wenn Du entschieden hast.',
  documentId,
  assigneeId: kind === 'user' ? id : null,
  groupId: kind === 'group' ? id : undefined,
  goesOnAt: '/poststelle', // the next station is asked only there
})

/** Asks a station by an approval task, so that it decides among its other tasks. */
function ask(session: Session, paper: Paper, station: Station): Station {
  const task = requestApproval(session, requestFor(paper, station))
  // If someone stands in, the station shows who was really asked and for whom. Its `id` remains
  // that of the station first chosen.
  const name = task.insteadOf
    ? `${accounts(session.server).require(task.assigneeId).name}, ${standsInFor(session, task)}`
    : station.name
  return { ...station, name, taskId: task.id }
}

export function startCirculation(
  session: Session,
  document: StoredDocument,
  asked: Pick<Station, 'kind' | 'id'>[],
): StoredCirculation {
  // Unknown people and groups are refused here, before any task is created.
  const stations = asked.map(({ kind, id }) => {
    const { name } = kind === 'group' ? groups(session).require(id) : accounts(session.server).require(id)
    return { kind, id, name, taskId: null }
  })
  const about = { documentId: document.id, title: document.title }
  return together(session, () => {
    // `asked` must not be empty, as the first station is asked at once.
    const [first, ...others] = stations
    // Halfway, a department of nobody but the writer would stop it for good.
    for (const station of others) requireApprover(session, requestFor(about, station))
    return circulations(session).add({
      ...about,
      status: 'laeuft',
      stations: [ask(session, about, first!), ...others],
      current: 0,
    })
  })
}

/** Asks all stations, also when a colleague moves it on: nobody signs their own draft. */
function starterOf(session: Session, { stations }: StoredCirculation): Session {
  const firm = wholeFirm(session)
  // The starter is found as the one who requested the first station's approval. If no session
  // comes of that, the current one is used.
  return sessionIn(firm, tasks(firm).get(stations[0]!.taskId)?.requestedBy ?? '') ?? session
}

/** On to the next station, or to the end: a refusal ends the circulation for all. */
export function moveOn(session: Session, id: string): StoredCirculation {
  const rows = circulations(session)
  const circulation = rows.require(id)
  const { stations, current } = circulation
  // This also refuses a circulation that has ended, since `weiterMoeglich` requires it to be
  // running.
  if (!describeCirculation(session, circulation).weiterMoeglich)
    throw new Refusal(409, 'undecided', 'Diese Station hat noch nicht entschieden.')
  // Comes before the check for the last station; otherwise a refusal there would end the round as
  // signed.
  if (decisionOf(session, stations[current]!) === 'abgelehnt') return rows.patch(id, { status: 'abgelehnt' })
  // With three stations, `current` 2 is the last one, and its approval completes the round.
  if (current === stations.length - 1) return rows.patch(id, { status: 'mitgezeichnet' })
  return together(session, () => {
    const next = ask(starterOf(session, circulation), circulation, stations[current + 1]!)
    // `with` gives a new array, so the stored list isn't changed in passing.
    return rows.patch(id, { current: current + 1, stations: stations.with(current + 1, next) })
  })
}

export function cancelCirculation(session: Session, id: string): StoredCirculation {
  const rows = circulations(session)
  const { status, stations, current } = rows.require(id)
  if (status !== 'laeuft') throw new Refusal(409, 'ended', 'Dieser Umlauf läuft nicht mehr.')
  return together(session, () => {
    const station = stations[current]!
    // A decision already made stays on its task: only an open one is dismissed, which takes it off
    // the station's list of things to decide.
    const isOpen = decisionOf(session, station) === 'offen'
    if (isOpen && station.taskId)
      tasks(wholeFirm(session)).patch(station.taskId, {
        status: 'dismissed',
        closedAt: new Date().toISOString(),
      })
    return rows.patch(id, { status: 'abgebrochen' })
  })
}

/** A voided paper goes round no further. */
export function endCirculations(session: Session, documentId: string) {
  // Ended circulations are passed over, because `cancelCirculation` would throw on them and keep
  // the rest from being cancelled.
  for (const { id, status } of circulations(session).where('documentId', documentId))
    if (status === 'laeuft') cancelCirculation(session, id)
}
