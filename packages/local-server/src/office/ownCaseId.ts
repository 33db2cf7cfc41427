import { invalid } from '../http/refusal'
import type { Server } from '../server'

/** The id of a project of the same firm, or null for none. */
export function ownCaseId({ records }: Server, tenantId: string, caseId: string | null): string | null {
  if (caseId && records.get('cases', caseId)?.tenantId !== tenantId) {
    throw invalid('caseId', 'Dieses Projekt gibt es nicht.')
  }
  return caseId
}
