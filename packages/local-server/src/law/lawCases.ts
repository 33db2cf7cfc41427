import { randomUUID } from 'node:crypto'
import type { CaseParty, LawCaseFile, PartyEntry } from '@vandrel/shared/wire/law'
import { cases, type StoredCase, visibleWithCase } from '../cases/cases'
import { firmTable, wholeFirm, type Firm } from '../core/session'
import { appliedPacks } from '../packs/packs'

interface StoredLawCase extends Omit<LawCaseFile, 'conflictCheck' | 'retentionUntil'> {
  /** That of the case. */
  id: string
  conflictCheckId: string | null
}

const lawCases = firmTable<StoredLawCase>('lawCases', { visibleTo: visibleWithCase })

/** Somebody's other role is another matter: a witness of one file may become its opponent. */
export const isSameParty = (one: PartyEntry) => (other: PartyEntry) =>
  one.name === other.name && one.role === other.role

/** What the firm knows of a case as a mandate; of one that was begun elsewhere, at least its other side. */
export function lawCaseOf(firm: Firm, { id, details = {} }: StoredCase): StoredLawCase {
  const stored = lawCases(firm).get(id) ?? { id, parties: [], conflictCheckId: null, mandateEndedOn: null }
  const noted = (['gegner', 'gegnervertreter'] as const).flatMap((role): CaseParty[] => {
    const name = details[role]
    const isKnown = !name || stored.parties.some(isSameParty({ name, role }))
    return isKnown ? [] : [{ id: `${role}:${name}`, name, role }]
  })
  return { ...stored, parties: [...stored.parties, ...noted] }
}

export const changeLawCase = (firm: Firm, project: StoredCase, changes: Partial<StoredLawCase>) =>
  lawCases(firm).put({ ...lawCaseOf(firm, project), ...changes })

export const newParty = ({ name, role }: PartyEntry): CaseParty => ({ id: randomUUID(), name, role })

/** Six years from the end of the year in which the mandate ended. */
export const retentionUntil = (mandateEndedOn: string | null) =>
  mandateEndedOn && `${Number(mandateEndedOn.slice(0, 4)) + 6}-12-31`

/** In a law office every case file is a mandate, also one from before it kept its deadline book here. */
export const isLawFile = (firm: Firm, { kind }: Pick<StoredCase, 'kind'>) =>
  kind === 'case' && Boolean(appliedPacks(firm).get('kanzlei'))

/** A running mandate's file stays whole. */
export function isMandateRunning(firm: Firm, caseId: string | null): boolean {
  const project = cases(wholeFirm(firm)).get(caseId)
  return Boolean(project && isLawFile(firm, project)) && !lawCases(firm).get(caseId)?.mandateEndedOn
}

/** Until when the papers of an ended mandate must be kept, whatever they are. */
export const lawFileKeptUntil = (firm: Firm, caseId: string | null) =>
  retentionUntil(lawCases(wholeFirm(firm)).get(caseId)?.mandateEndedOn ?? null)
