import { placeKey } from '@vandrel/shared'
import { caseLabel, cases, fileNumberOf, type StoredCase } from '../cases/cases'
import type { Firm, Session } from '../core/session'
import { deriveDeadlines } from '../deadlines/deadlines'
import { changeDocument, documents, type StoredDocument } from '../documents/documents'
import { activeFact } from '../documents/facts'
import type { StoredFolder } from '../folders/folders'
import { intoProject } from '../folders/outOfSight'
import { invalid } from '../http/refusal'
import { sessionsIn } from '../people/colleagues'
import { renewReview } from '../tasks/reviews'

/** Puts a paper into the project that somebody has typed, or takes it out of its own. */
export function saveProject(session: Session, document: StoredDocument, name: string | null) {
  if (name === null) {
    // The name on the paper would go on standing there.
    const facts = document.facts.map((fact) =>
      fact.key === 'project' ? { ...fact, status: 'rejected' as const } : fact,
    )
    documents(session).patch(document.id, { facts })
    return moveToProject(session, document, null)
  }
  const [project, ...others] = projectsNamed(session, name)
  if (!project) throw invalid('project', 'Dieses Projekt gibt es nicht.')
  if (others.length > 0) throw invalid('project', 'So heißen mehrere Projekte. Schreib die Nummer.')
  return moveToProject(session, document, project)
}

/** A paper that was handed in without a project goes into the one that it names. */
export function moveToNamedProject(firm: Firm, document: StoredDocument) {
  const name = activeFact(document.facts, ['project'])?.valueText
  // Bills for a house often go on with its flat or town; “Lang, Petra” may be another customer than “Lang”.
  const named = name && !document.caseId ? [name, name.replace(/(?<=\d ?[a-z]?),.*/i, '')] : []
  const project = named.flatMap((one) => projectNamed(firm, one) ?? [])[0]
  if (project?.status !== 'active') return document
  // The customer who looks on there isn't to read what a supplier offers.
  const stays = isSeenByGuests(firm, project)
  return moveToProject(firm, document, project, stays ? { caseId: project.id } : undefined)
}

/** Closed later, a project takes in the papers that it would have taken had it been closed from the start. */
export function takeInPapers(session: Session, { kind, caseId, name }: StoredFolder) {
  const project = cases(session).get(caseId)
  if (kind !== 'project' || !project || isSeenByGuests(session, project)) return
  for (const paper of documents(session).where('caseId', caseId)) {
    const changes = intoProject(session, paper, caseId)
    if (changes.folderId)
      changeDocument(session, paper.id, changes, ['document.moved', `In „${name}“ abgelegt`])
  }
}

const isSeenByGuests = (firm: Firm, { id }: StoredCase) =>
  sessionsIn(firm).some((person) => person.role === 'guest' && cases(person).get(id))

/** None where several are called so. */
export function projectNamed(firm: Firm, name: string): StoredCase | undefined {
  const [project, ...others] = projectsNamed(firm, name)
  return others.length === 0 ? project : undefined
}

/** More than one where the name doesn't tell them apart. */
function projectsNamed(firm: Firm, name: string): StoredCase[] {
  const isNamed = (text: string | null) => !!text && placeKey(text) === placeKey(name)
  const fitting = cases(firm).list((one) => [one.name, fileNumberOf(one), caseLabel(firm, one)].some(isNamed))
  const active = fitting.filter(({ status }) => status === 'active')
  const choices = active.length > 0 ? active : fitting
  // One without a number is offered by its name alone, also beside a namesake that has one.
  const offered = choices.filter((one) => isNamed(caseLabel(firm, one)))
  return offered.length === 1 ? offered : choices
}

export function moveToProject(
  firm: Firm,
  document: StoredDocument,
  project: StoredCase | null,
  changes: Partial<StoredDocument> = intoProject(firm, document, project?.id ?? null),
) {
  const label = project ? `Dem Projekt „${project.name}“ zugeordnet` : 'Aus dem Projekt genommen'
  const after = changeDocument(firm, document.id, changes, ['document.project', label])
  deriveDeadlines(firm, after)
  renewReview(firm, after)
  return after
}
