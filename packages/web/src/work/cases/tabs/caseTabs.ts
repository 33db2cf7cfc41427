import type { CaseDetailField, CaseKind, CaseRecord } from '@vandrel/shared/wire/cases'

const TABS = [
  { value: 'dokumente', label: 'Dokumente', icon: 'file-lines' },
  { value: 'bau', label: 'Bau', icon: 'helmet-safety', needs: 'baustelle' },
  { value: 'kanzlei', label: 'Kanzlei', icon: 'scale-balanced', needs: 'aktenzeichen_intern' },
  { value: 'fristen', label: 'Fristen', icon: 'calendar-days' },
  { value: 'kalender', label: 'Kalender', icon: 'calendar-week' },
  { value: 'aufgaben', label: 'Aufgaben', icon: 'list-check' },
  { value: 'zonen', label: 'Zonen', icon: 'inbox', guide: 'projekt-zonen' },
  { value: 'gespraeche', label: 'Pendro', icon: 'comments' },
  { value: 'team', label: 'Team', icon: 'users' },
] as const

export type CaseTab = (typeof TABS)[number]['value']

/** The tab of the address. It may be one whose chip is not there yet: the fields come with the project's detail. */
export const caseTabOf = (query: unknown): CaseTab =>
  TABS.find(({ value }) => value === query)?.value ?? 'dokumente'

export type Field = Pick<CaseDetailField, 'key'>

/** The fields of such a case as far as the list tells: without network, the site diary must still be found. */
export const listedFields = (cases: readonly CaseRecord[], wanted: CaseKind | undefined): Field[] =>
  cases.flatMap(({ kind, meta }) =>
    kind === wanted ? Object.keys(meta?.details ?? {}).map((key) => ({ key })) : [],
  )

/** A trade's tab is there with its field, whether or not that is filled in. */
export function shownCaseTabs(details: readonly Field[], counts: Partial<Record<CaseTab, number>>) {
  return TABS.filter((tab) => !('needs' in tab) || details.some(({ key }) => key === tab.needs)).map(
    (tab) => ({ ...tab, count: counts[tab.value] || undefined }),
  )
}
