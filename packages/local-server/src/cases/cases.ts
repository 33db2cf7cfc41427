import type { CaseRecord } from '@vandrel/shared/wire/cases'
import { firmTable, type Firm } from '../core/session'
import { invalid } from '../http/refusal'

export interface StoredCase extends Pick<CaseRecord, 'id' | 'kind' | 'name' | 'number' | 'status' | 'meta'> {
  createdAt: string
}

export const cases = firmTable<StoredCase>('cases', { missing: 'Dieses Projekt gibt es nicht.' })

/** Checks an id from a request: a project of the firm, or null for none. */
export function ownCaseId(firm: Firm, caseId: string | null): string | null {
  if (caseId && !cases(firm).get(caseId)) throw invalid('caseId', 'Dieses Projekt gibt es nicht.')
  return caseId
}

/** For demo records, which name their project. */
export const caseNamed = (firm: Firm, name: string) => cases(firm).where('name', name)[0]
