/*
 * Holds the list of screens that may be opened and decides whether a given text is the path of
 * one. The text is trimmed, refused if it holds more than a plain path, freed of slashes at its
 * end and then compared with each registered pattern. What comes back is the registered entry, so
 * a caller that needs the UUID in the path must keep the path itself.
 */
import { isUuid } from '../values/uuid'

/** A screen that the assistant may open. */
export interface NavTarget {
  /** A last segment `:id` stands for a UUID. */
  readonly path: string
  readonly label: string
  /** What the assistant may set on that screen. */
  readonly query?: readonly string[]
}

/**
 * Write paths without a slash at the end, for the lookup cuts those from the text but not from the
 * pattern. `:id` works only as the last segment; anywhere else it would be compared literally and
 * never match, since texts with a colon are refused.
 */
export const NAV_TARGETS: readonly NavTarget[] = [
  { path: '/', label: 'Chat' },
  { path: '/heute', label: 'Heute' },
  { path: '/notizen', label: 'Notizen' },
  { path: '/aufgaben', label: 'Meine Aufgaben' },
  {
    path: '/ablage',
    label: 'Ablage',
    query: ['q', 'type', 'status', 'from', 'to', 'caseId', 'partyId', 'folder'],
  },
  { path: '/dokument/:id', label: 'Dokument' },
  { path: '/erfassen', label: 'Erfassen' },
  { path: '/projekte', label: 'Projekte' },
  { path: '/projekte/:id', label: 'Projekt' },
  { path: '/suche', label: 'Suche', query: ['q'] },
  { path: '/formulare', label: 'Formulare' },
  { path: '/formulare/:id', label: 'Formular' },
  { path: '/ablaeufe', label: 'Abläufe' },
  { path: '/automationen', label: 'Automationen', query: ['filter'] },
  { path: '/dokumente', label: 'Dokumente' },
  { path: '/kalender', label: 'Kalender', query: ['ansicht', 'ab'] },
  { path: '/fristenbuch', label: 'Fristenbuch', query: ['ansicht'] },
  { path: '/postfach', label: 'Postfach' },
  { path: '/bank', label: 'Bank & Zahlungen' },
  { path: '/lenkzeiten', label: 'Lenkzeiten' },
  { path: '/vermietung', label: 'Vermietung', query: ['tab'] },
  { path: '/mieter', label: 'Mieter & Umlage' },
  { path: '/mandanten', label: 'Mandanten' },
  { path: '/bruecken', label: 'Brücken zur Fachsoftware' },
  { path: '/team', label: 'Team' },
  { path: '/inventar', label: 'Inventar', query: ['q', 'ansicht'] },
  { path: '/inventar/:id', label: 'Gegenstand' },
  { path: '/zeitplan', label: 'Zeitplan' },
  { path: '/aktionen', label: 'Aktionen' },
  { path: '/einstellungen', label: 'Einstellungen' },
  { path: '/einstellungen/persoenlich', label: 'Einstellungen · Persönlich' },
  { path: '/einstellungen/darstellung', label: 'Einstellungen · Darstellung' },
  { path: '/einstellungen/pendro', label: 'Einstellungen · Fachwissen' },
  { path: '/einstellungen/sprache', label: 'Einstellungen · Sprache' },
  { path: '/einstellungen/benachrichtigungen', label: 'Einstellungen · Benachrichtigungen' },
  { path: '/einstellungen/konto', label: 'Einstellungen · Konto' },
  { path: '/einstellungen/zeitplan', label: 'Einstellungen · Zeitplan' },
  { path: '/einstellungen/ki', label: 'Einstellungen · KI' },
  { path: '/einstellungen/microsoft', label: 'Einstellungen · Microsoft 365' },
  { path: '/einstellungen/pakete', label: 'Einstellungen · Branchen-Pakete' },
  { path: '/einstellungen/firma', label: 'Firmendaten' },
  { path: '/einstellungen/tastenkuerzel', label: 'Einstellungen · Tastenkürzel' },
  { path: '/einstellungen/abwesenheiten', label: 'Einstellungen · Abwesenheiten' },
  { path: '/einstellungen/ki-abo', label: 'Einstellungen · KI-Abo' },
  { path: '/einstellungen/team', label: 'Einstellungen · Team' },
  { path: '/einstellungen/steuerberater', label: 'Einstellungen · Steuerberater' },
  { path: '/einstellungen/daten', label: 'Einstellungen · Export & Import' },
  { path: '/einstellungen/hilfe', label: 'Einstellungen · Hilfe & Rundgang' },
  { path: '/einstellungen/ki-zugang', label: 'Einstellungen · KI-Zugang & Outlook' },
  { path: '/einstellungen/teams-slack', label: 'Einstellungen · Teams & Slack' },
  { path: '/einstellungen/peppol', label: 'Einstellungen · Peppol' },
  { path: '/einstellungen/wortschatz', label: 'Einstellungen · Wortschatz' },
  { path: '/einstellungen/dokumentarten', label: 'Einstellungen · Dokumentarten' },
  { path: '/einstellungen/schnittstellen', label: 'Einstellungen · Schnittstellen' },
  { path: '/akten', label: 'Akten' },
  { path: '/poststelle', label: 'Poststelle' },
]

/** The registered screen behind a path; null for anything that isn't the plain path of one. */
export function findNavTarget(text: string): NavTarget | null {
  const written = text.trim()
  // A browser takes `//name` for another host and reads a backslash as a slash, so both could lead
  // out of the app. This has to come before the slashes are cut: `//` would otherwise shrink to
  // `/` and count as the chat.
  if (!written.startsWith('/') || written.startsWith('//') || /[\\\s?#:]/.test(written)) return null
  const path = withoutEndSlashes(written)
  return NAV_TARGETS.find((target) => matches(target.path, path)) ?? null
}

function matches(pattern: string, path: string): boolean {
  // Fixed paths must agree in full and in case, so `/Heute` is not `/heute`.
  if (!pattern.endsWith(':id')) return pattern === path
  // Cuts three characters and keeps the slash: `/dokument/:id` becomes `/dokument/`.
  const start = pattern.slice(0, -':id'.length)
  // The whole rest must be a UUID, so neither `/dokument/123` nor a further segment after the id
  // gets through.
  return path.startsWith(start) && isUuid(path.slice(start.length))
}

/** "/heute/" is "/heute"; the single slash stays. */
export function withoutEndSlashes(path: string): string {
  let end = path.length
  // Stopping at 1 keeps `/` whole. For `/heute//` the end moves from 8 to 6; an empty text stays
  // empty.
  while (end > 1 && path[end - 1] === '/') end--
  return path.slice(0, end)
}
