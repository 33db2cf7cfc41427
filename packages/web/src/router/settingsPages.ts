/*
 * Looks up and searches the settings pages of the registry and translates between page ids and
 * addresses. Lookup and search both pass entries through `privatePageEntry`, so a private space
 * shows the same wording in either. Nothing here changes the registry: adapted entries are copies.
 */
import { foldForSearch } from '@vandrel/shared'
import { SETTINGS_PAGES, type SettingsGroupId, type SettingsPageEntry } from './settingsRegistry'

export { foldForSearch as foldSearchText } from '@vandrel/shared'

export interface SettingsGroup {
  id: SettingsGroupId
  label: string
}

/**
 * The router joins these ids into the pattern of the settings route, so an id must not contain
 * characters with a meaning in a regular expression.
 */
export const SETTINGS_PAGE_IDS: readonly string[] = SETTINGS_PAGES.map((page) => page.id)

/**
 * The search returns its groups in this order, and a page whose group is missing here would not be
 * found.
 */
export const SETTINGS_GROUPS: readonly SettingsGroup[] = [
  { id: 'du', label: 'Du' },
  { id: 'pendro', label: 'Assistent & KI' },
  { id: 'verbunden', label: 'Verbunden' },
  { id: 'firma', label: 'Firma' },
]

/** A household has no company data: in the private space two pages and one group read differently. */
export const PRIVATE_PAGE_OVERRIDES: ReadonlyMap<
  string,
  Pick<SettingsPageEntry, 'label' | 'description'>
> = new Map([
  ['firma', { label: 'Meine Daten', description: 'Name, Anschrift, Steuer- und Bankdaten für Deine Briefe' }],
  [
    'steuerberater',
    { label: 'Steuer', description: 'Steuerordner je Jahr und Übergabe an die Steuerberatung' },
  ],
])
export { PRIVATE_PAGE_OVERRIDES as PRIVATE_PAGE_LABELS }
/**
 * Groups without an entry keep their usual label.
 */
export const PRIVATE_GROUP_LABELS: Partial<Record<SettingsGroupId, string>> = { firma: 'Haushalt' }

export function privatePageEntry(entry: SettingsPageEntry, isPrivate: boolean): SettingsPageEntry {
  const override = isPrivate && PRIVATE_PAGE_OVERRIDES.get(entry.id)
  if (!override) return entry
  // The usual label joins the search words, so `firmendaten` still finds the page that is called
  // `Meine Daten` in a private space.
  return { ...entry, ...override, keywords: [...(entry.keywords ?? []), entry.label.toLocaleLowerCase('de')] }
}

export function settingsPage(id: string, isPrivate = false): SettingsPageEntry | null {
  const entry = SETTINGS_PAGES.find((page) => page.id === id)
  return entry ? privatePageEntry(entry, isPrivate) : null
}

export const settingsPath = (id?: string) => (id ? `/einstellungen/${id}` : '/einstellungen')

export function settingsPageFromPath(path: string): string | null {
  // Accepts one segment of small letters and hyphens with an optional slash at the end;
  // `/einstellungen/konto/x` gives no id.
  const id = /^\/einstellungen\/([a-z-]+)\/?$/.exec(path)?.[1]
  return id && SETTINGS_PAGE_IDS.includes(id) ? id : null
}

const TEAM_PAGES: ReadonlySet<string> = new Set(['team', 'onboarding'])

/**
 * The groups with the pages whose label, description or search words contain the query. A space for one person has no
 * team.
 */
export function searchSettingsPages(query = '', isPrivate = false, isForOne = false) {
  const wanted = foldForSearch(query.trim())
  // Entries are adapted before filtering, so the query meets the words the user sees. An empty
  // query is contained in every text and keeps all pages.
  const found = SETTINGS_PAGES.map((page) => privatePageEntry(page, isPrivate)).filter((page) =>
    [page.label, page.description, ...(page.keywords ?? [])].some((text) =>
      foldForSearch(text).includes(wanted),
    ),
  )
  // Groups left without pages drop out at the end, after the team pages have been taken away.
  return SETTINGS_GROUPS.map(({ id, label }) => ({
    id,
    label: (isPrivate && PRIVATE_GROUP_LABELS[id]) || label,
    pages: found.filter((page) => page.group === id && !(isForOne && TEAM_PAGES.has(page.id))),
  })).filter((group) => group.pages.length > 0)
}
