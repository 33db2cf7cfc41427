import { foldForSearch, type IndustryPack } from '@vandrel/shared'
import type { CaseDetailField, CaseDetailValues, CaseRecord } from '@vandrel/shared/wire/cases'
import { firmTable, type Firm, type Session } from '../core/session'
import { folderOfCase, folders } from '../folders/folders'
import { invalid } from '../http/refusal'

export interface StoredCase extends Pick<CaseRecord, 'id' | 'kind' | 'name' | 'number' | 'status'> {
  createdAt: string
  /** What the firm's trades keep with the project itself, such as the site's address. */
  details?: CaseDetailValues
}

/** A law office corrects the number of a file among its details. */
export const fileNumberOf = ({ number, details }: StoredCase) => details?.aktenzeichen_intern ?? number

/** Its name, and its number as well where another one is called the same. */
export function caseLabel(firm: Firm, stored: StoredCase) {
  const number = fileNumberOf(stored)
  const isShared = cases(firm).where('name', stored.name).length > 1
  return number && isShared ? `${stored.name} · ${number}` : stored.name
}

/** Through a session: the projects whose folder the person may see, and for all but guests those without one. */
export const cases = firmTable<StoredCase>('cases', {
  missing: 'Dieses Projekt gibt es nicht.',
  visibleTo(session) {
    const { isVisible } = folders(session)
    return ({ id }) => {
      const folder = folderOfCase(session, id)
      return folder ? isVisible(folder) : session.role !== 'guest'
    }
  },
})

/** For `visibleTo` of a table whose records belong to a project, or are kept under its id. */
export function visibleWithCase(session: Session) {
  const visible = cases(session)
  return ({ id, caseId = id }: { id: string; caseId?: string | null }) =>
    caseId === null || visible.get(caseId) !== undefined
}

/** Checks an id from a request: a project of the firm, or null for none. */
export function ownCaseId(firm: Firm, caseId: string | null): string | null {
  if (caseId && !cases(firm).get(caseId)) throw invalid('caseId', 'Dieses Projekt gibt es nicht.')
  return caseId
}

/** As people type it: "küche hofer" is "Küche Hofer". Of a customer's projects with one name the current one is meant. */
export function caseNamed(firm: Firm, name: string) {
  const typed = foldForSearch(name.trim())
  const named = cases(firm).list((one) => foldForSearch(one.name) === typed)
  return named.find(({ status }) => status === 'active') ?? named[0]
}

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
