/*
 * Compares the names that are to enter a law case file with everyone the firm already knows, and
 * stores each check with its hits. A check with hits waits for a lawyer, who clears or refuses it;
 * one without hits can be used at once. Taking names into a file then spends the check, after a
 * fresh search has shown that nobody new has turned up. Names that arrive through a file's details
 * take a shorter way, which stops only at clients. Searching covers the whole firm, while
 * describing a hit goes by what the session may see.
 */
import { isRecord, localDayOf, PARTY_ROLE_LABELS, PARTY_ROLES } from '@vandrel/shared'
import type { ConflictCheck, ConflictHit, PartyEntry } from '@vandrel/shared/wire/law'
import { cases, fileNumberOf, type StoredCase } from '../cases/cases'
import { firmTable, together, wholeFirm, type Firm, type Session, staff } from '../core/session'
import { counts, documents, parties } from '../documents/documents'
import { Input } from '../http/input'
import { forbidden, invalid, Refusal } from '../http/refusal'
import { logged } from '../protection/auditChain'
import { berlinTimestamp } from '../schedules/cadence'
import { changeLawCase, isLawFile, isSameParty, lawCaseOf } from './lawCases'
import { compareNames } from './sameName'
import { isLawyer } from './settings'

/**
 * The limit for one request: 20 names pass, 21 are refused, and so is an empty list.
 */
const MOST_NAMES = 20

/**
 * Holds ids instead of descriptions, as what may be shown depends on who looks. A hit from a case
 * file has caseId set and senderId null, one from a sender the reverse.
 */
interface StoredHit extends Pick<ConflictHit, 'severity' | 'name' | 'matchedName' | 'foundRole'> {
  caseId: string | null
  senderId: string | null
}

interface StoredCheck extends Pick<
  ConflictCheck,
  'id' | 'names' | 'decision' | 'decidedBy' | 'reason' | 'createdAt'
> {
  /** The case file to which a party is to be added; null for a new one. */
  caseId: string | null
  /**
   * What was found when the check was made. It is not brought up to date: withClearedCheck holds a
   * new search against it.
   */
  hits: StoredHit[]
  /** It has brought names into a case file; the next ones need a check of their own. */
  isUsed: boolean
}

export const conflictChecks = firmTable<StoredCheck>('conflictChecks', {
  missing: 'Diese Kollisionsprüfung gibt es nicht.',
  visibleTo: staff,
})

/**
 * Anything that is not a record is read as an empty one, so a malformed entry takes the same path
 * as one without a name.
 */
export function readParty(value: unknown): PartyEntry {
  const input = new Input(isRecord(value) ? value : {})
  const name = input.text('name', { label: 'Der Name', max: 200 })
  if (name.length < 2) throw invalid('names', 'Ein Name ist zu kurz.')
  return { name, role: input.oneOf('role', PARTY_ROLES) }
}

export function readParties(input: Input, member: string): PartyEntry[] {
  const entries = input.values[member]
  if (!Array.isArray(entries) || entries.length === 0 || entries.length > MOST_NAMES)
    throw invalid(member, 'Die Namen fehlen.')
  return entries.map(readParty)
}

/** Everyone whom the firm has to do with: the parties of all case files, and who has written to it. */
function knownNames(scope: Firm): Omit<StoredHit, 'severity' | 'name'>[] {
  // Searches beyond what the asking session may see, since a conflict can lie in a file that is
  // closed to it. describeHit hides such finds again.
  const firm = wholeFirm(scope)
  const ofCases = cases(firm)
    .list()
    .flatMap((project) =>
      lawCaseOf(firm, project).parties.map(({ name, role }) => ({
        matchedName: name,
        foundRole: role,
        caseId: project.id,
        senderId: null,
      })),
    )
  // The firm itself is left out by its name, and so is a sender without a single document that
  // counts.
  const senders = parties(firm)
    .list(({ id, name }) => name !== firm.tenant.name && documents(firm).where('senderId', id).some(counts))
    .map(({ id, name }) => ({
      matchedName: name,
      foundRole: 'absender' as const,
      caseId: null,
      senderId: id,
    }))
  return [...ofCases, ...senders]
}

/**
 * The two sides of a dispute. Mandant against gegner is opposed in either order; mandant against
 * mandant is not, nor is a pair in which another role such as absender stands.
 */
const OPPOSED = ['mandant', 'gegner']
const areOpposed = (one: string, other: string) =>
  one !== other && OPPOSED.includes(one) && OPPOSED.includes(other)

/**
 * The position is the rank for sorting: 0 comes first. A severity missing here would get -1 and
 * move ahead of the gravest.
 */
const SEVERITIES = ['widerstreit', 'bestand', 'aehnlich']

/** The gravest first. */
function findHits(firm: Firm, names: readonly PartyEntry[]): StoredHit[] {
  const known = knownNames(firm)
  return names
    .flatMap(({ name, role }) =>
      known.flatMap((found): StoredHit[] => {
        // One name can hit several files and senders, and each gives a hit of its own. If a new
        // gegner matches a known mandant, that is a widerstreit; if the new party is a mandant
        // too, it is only bestand.
        const likeness = compareNames(name, found.matchedName)
        if (!likeness) return []
        // A merely similar name stays aehnlich even when the roles are opposed, because it may be
        // somebody else.
        if (likeness === 'similar') return [{ ...found, name, severity: 'aehnlich' }]
        return [{ ...found, name, severity: areOpposed(role, found.foundRole) ? 'widerstreit' : 'bestand' }]
      }),
    )
    .sort((a, b) => SEVERITIES.indexOf(a.severity) - SEVERITIES.indexOf(b.severity))
}

/**
 * matchedName and foundRole are left out: a hit stays the same as long as its place, the name
 * asked for and its severity do.
 */
const isSameHit = (one: StoredHit) => (other: StoredHit) =>
  one.caseId === other.caseId &&
  one.senderId === other.senderId &&
  one.name === other.name &&
  one.severity === other.severity

/**
 * The check may hold more names than are asked for: one for A and B covers A alone, but not A and
 * C.
 */
const covers = (check: StoredCheck, parties: readonly PartyEntry[]) =>
  parties.every((party) => check.names.some(isSameParty(party)))

type Question = Pick<StoredCheck, 'names' | 'caseId' | 'hits'>

/** A lawyer's release, given at a check of their own; it counts for whoever asks the same after it. */
function releaseFor(session: Session, { names, caseId, hits }: Question) {
  // Refusals are listed along with releases, so that a refusal standing last outweighs an earlier
  // release. Checks still open are passed over.
  const last = conflictChecks(session)
    .list((check) => check.decision !== 'open' && check.caseId === caseId && covers(check, names))
    .at(-1)
  // Fewer hits than at the release are fine; a single one that the lawyer has not seen makes it
  // void.
  const holds = last?.decision === 'cleared' && hits.every((hit) => last.hits.some(isSameHit(hit)))
  return holds ? last : undefined
}

/**
 * Callers that have already searched and filtered pass their own hits; otherwise the search runs
 * here.
 */
export function checkConflicts(
  session: Session,
  names: PartyEntry[],
  caseId: string | null,
  hits = findHits(session, names),
) {
  const question = { names, caseId, hits }
  // Lawyers decide anew each time: they may come to refuse what was released.
  const release = hits.length > 0 && !isLawyer(session) ? releaseFor(session, question) : undefined
  // Without hits the check is stored as open, too, and counts as cleared all the same, see
  // isCleared.
  return conflictChecks(session).add({
    ...question,
    decision: release?.decision ?? 'open',
    decidedBy: release?.decidedBy ?? null,
    reason: release?.reason ?? null,
    isUsed: false,
    createdAt: berlinTimestamp(),
  })
}

/**
 * Nobody has to decide about an empty result. With one hit or more, only a stored release will do.
 */
const isCleared = ({ hits, decision }: StoredCheck) =>
  decision === 'cleared' || (decision === 'open' && hits.length === 0)

function describeHit(session: Session, { caseId, senderId, ...hit }: StoredHit): ConflictHit {
  const project = cases(session).get(caseId)
  // A sender is visible if the session sees at least one counting document from them, a case hit
  // if it sees the case.
  const isVisible = senderId ? documents(session).where('senderId', senderId).some(counts) : project
  // Repeats the name asked for and puts in a neutral role, so that neither the spelling found nor
  // the part played there gets out. The severity stays.
  if (!isVisible) return { ...hit, hidden: true, matchedName: hit.name, foundRole: 'beteiligter', case: null }
  if (!project) return { ...hit, hidden: false, case: null }
  const { name, status, createdAt } = project
  // An ended mandate makes the case show as done, whatever its own status says.
  const { mandateEndedOn } = lawCaseOf(session, project)
  return {
    ...hit,
    hidden: false,
    case: {
      aktenzeichen: fileNumberOf(project),
      name,
      year: Number(localDayOf(createdAt).slice(0, 4)),
      status: mandateEndedOn ? 'done' : status,
    },
  }
}

export function describeCheck(session: Session, check: StoredCheck): ConflictCheck {
  const { id, names, decision, decidedBy, reason, createdAt, hits } = check
  // The verdict goes by the hits alone and does not change with a decision: a released widerstreit
  // remains a conflict, yet is usable.
  const isConflict = hits.some(({ severity }) => severity === 'widerstreit')
  return {
    ...{ id, names, decision, decidedBy, reason, createdAt },
    verdict: isConflict ? 'conflict' : hits.length > 0 ? 'review' : 'clear',
    canDecide: decision === 'open' && hits.length > 0 && isLawyer(session),
    usable: isCleared(check) && !check.isUsed,
    hits: hits.map((hit) => describeHit(session, hit)),
  }
}

export function decideConflict(session: Session, id: string, input: Input): ConflictCheck {
  const decision = input.oneOf('decision', ['cleared', 'refused'])
  const reason = input.text('reason', { label: 'Die Begründung', max: 2000 })
  const check = conflictChecks(session).require(id)
  if (!isLawyer(session)) throw forbidden('Entscheiden dürfen nur Berufsträger.')
  if (reason.length < 10) throw invalid('reason', 'Begründe die Entscheidung mit mindestens einem Satz.')
  // A check without hits gets the same refusal, as there is nothing to decide. So does one that
  // took over an earlier release when it was made.
  if (check.decision !== 'open' || check.hits.length === 0)
    throw new Refusal(409, 'decided', 'Über diese Prüfung ist schon entschieden.')
  const label =
    decision === 'cleared' ? 'Kollisionsprüfung freigegeben' : 'Mandat nach Kollisionsprüfung abgelehnt'
  const decidedBy = { name: session.account.name }
  return logged(session, label, () =>
    describeCheck(session, conflictChecks(session).patch(id, { decision, reason, decidedBy })),
  )
}

/** Takes names into a case file by the check that covers them, once. */
export function withClearedCheck<Result>(
  session: Session,
  { id, names, caseId }: { id: string; names: PartyEntry[]; caseId: string | null },
  work: () => Result,
): Result {
  const check = conflictChecks(session).require(id)
  const refuse = (message: string) => new Refusal(409, 'not_cleared', message)

  // Asked first, since a refused check is not cleared either and would otherwise get the message
  // that a release is still awaited.
  if (check.decision === 'refused') throw refuse('Das Mandat wurde abgelehnt.')
  if (!isCleared(check)) throw refuse('Die Prüfung hat Treffer. Ein Berufsträger muss sie erst freigeben.')
  // caseId has to match exactly, with null for a new file: a check made for one file cannot bring
  // the names into another.
  if (check.isUsed || check.caseId !== caseId || !covers(check, names))
    throw refuse('Diese Prüfung galt für etwas anderes. Prüf die Namen noch einmal.')
  // Two people may check both sides of the same dispute at the same time.
  if (findHits(session, check.names).some((hit) => !check.hits.some(isSameHit(hit))))
    throw refuse('Seit der Prüfung ist jemand dazugekommen, der so heißt. Prüf die Namen noch einmal.')

  return together(session, () => {
    // No await stands between reading isUsed above and setting it here, so two requests cannot
    // both spend the same check.
    conflictChecks(session).patch(id, { isUsed: true })
    return work()
  })
}

/** Before the details of a case file change: an opponent who is entered there joins its parties. */
export function checkEnteredParties(session: Session, before: StoredCase, after: StoredCase) {
  const known = lawCaseOf(session, before).parties
  // Only parties that the change brings in are looked at. Those already in the file do not stop it
  // from being saved.
  const names = lawCaseOf(session, after).parties.filter((party) => !known.some(isSameParty(party)))
  if (names.length === 0 || !isLawFile(session, after)) return
  const hits = findHits(session, names).filter(({ caseId }) => caseId !== after.id) // the own file may correct a name
  // Opposing lawyers and insurers stand in many files. Whom the office stands for elsewhere needs a decision first.
  const clients = hits.filter(({ foundRole }) => foundRole === 'mandant').map(({ name }) => name)
  // Similar names stop the change as well, because only the role found is looked at and not the
  // severity.
  const client = names.find(({ name }) => clients.includes(name))
  if (client) {
    const message = `„${client.name}“ kennt die Kanzlei schon. Nimm den Namen erst unter „Kanzlei“ als ${PARTY_ROLE_LABELS[client.role]} auf, mit Kollisionsprüfung.`
    throw new Refusal(409, 'not_cleared', message)
  }
  // Other hits do not stop anything, but they are kept in a check of this file, without those from
  // the file itself.
  const conflictCheckId = checkConflicts(session, names, after.id, hits).id
  changeLawCase(session, { ...after, details: {} }, { conflictCheckId })
}
