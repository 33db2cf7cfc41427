import type { IndustryPack } from '@vandrel/shared'
import type { CaseDetailField, CaseDetailValues, CaseRecord } from '@vandrel/shared/wire/cases'
import { everybody, firmTable, type Firm } from '../core/session'
import { invalid } from '../http/refusal'

export interface StoredCase extends Pick<CaseRecord, 'id' | 'kind' | 'name' | 'number' | 'status'> {
  createdAt: string
  /** What the firm's trades keep with the project itself, such as the site's address. */
  details?: CaseDetailValues
}

export const cases = firmTable<StoredCase>('cases', {
  missing: 'Dieses Projekt gibt es nicht.',
  visibleTo: everybody,
})

/** Checks an id from a request: a project of the firm, or null for none. */
export function ownCaseId(firm: Firm, caseId: string | null): string | null {
  if (caseId && !cases(firm).get(caseId)) throw invalid('caseId', 'Dieses Projekt gibt es nicht.')
  return caseId
}

/** For demo records, which name their project. */
export const caseNamed = (firm: Firm, name: string) => cases(firm).where('name', name)[0]

/** The fields that these trades keep with a project of its kind, each once, with the project's values. */
export function detailFieldsOf(
  packs: readonly IndustryPack[],
  { kind, details = {} }: StoredCase,
): CaseDetailField[] {
  const fields = packs.flatMap(({ projects }) =>
    projects?.caseKinds.includes(kind) ? (projects.details ?? []) : [],
  )
  return [...new Map(fields.map((field) => [field.key, field])).values()].map(
    ({ key, label, type, options = [] }) => ({
      key,
      label,
      type,
      options: [...options],
      value: details[key] ?? null,
    }),
  )
}
