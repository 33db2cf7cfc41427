/*
 * Holds the entries of the editor's slash menu and narrows them to what was typed. A query is
 * trimmed and folded, then looked for as a piece of the folded label or of the search words.
 * Matches keep the order of the list, so that order is also the one in which they are offered.
 */
import { foldForSearch } from '@vandrel/shared'
import type { EditorIconKey } from './formatOptions'

/** The search words spell out umlauts, so that "ueber" finds what "über" finds. */
export const SLASH_ITEMS = [
  {
    id: 'ai',
    label: 'Mit KI schreiben',
    help: 'Text an dieser Stelle entwerfen lassen',
    icon: 'magic',
    words: 'ki ai schreiben assistent',
  },
  {
    id: 'h1',
    label: 'Überschrift 1',
    help: 'Großer Abschnittstitel',
    icon: 'heading',
    words: 'ueberschrift titel h1',
  },
  { id: 'h2', label: 'Überschrift 2', help: 'Mittlerer Titel', icon: 'heading', words: 'ueberschrift h2' },
  { id: 'h3', label: 'Überschrift 3', help: 'Kleiner Titel', icon: 'heading', words: 'ueberschrift h3' },
  {
    id: 'bullet',
    label: 'Aufzählung',
    help: 'Liste mit Punkten',
    icon: 'listUl',
    words: 'liste aufzaehlung punkte',
  },
  { id: 'ordered', label: 'Nummerierung', help: '1., 2., 3.', icon: 'listOl', words: 'nummer liste' },
  {
    id: 'task',
    label: 'Checkliste',
    help: 'Zum Abhaken',
    icon: 'squareCheck',
    words: 'aufgabe todo checkliste haken',
  },
  { id: 'table', label: 'Tabelle', help: '3 × 3 mit Kopfzeile', icon: 'table', words: 'tabelle' },
  {
    id: 'positions',
    label: 'Positionen',
    help: 'Tabelle mit Summen (Angebot, Rechnung)',
    icon: 'calculator',
    words: 'positionen summe angebot rechnung preise',
  },
  {
    id: 'liveTable',
    label: 'Live-Tabelle aus Ordner',
    help: 'Dokumente und Felder eines Ablage-Ordners, immer aktuell',
    icon: 'table',
    words: 'live tabelle ordner ablage daten aktuell',
  },
  {
    id: 'liveRefresh',
    label: 'Live-Tabellen aktualisieren',
    help: 'Neuesten Stand aus der Ablage holen',
    icon: 'reload',
    words: 'live aktualisieren neu laden tabellen',
  },
  { id: 'image', label: 'Bild', help: 'Von diesem Gerät', icon: 'image', words: 'bild foto grafik' },
  { id: 'quote', label: 'Zitat', help: 'Hervorgehobener Absatz', icon: 'quote', words: 'zitat hinweis' },
  { id: 'code', label: 'Codeblock', help: 'Feste Breite', icon: 'code', words: 'code' },
  { id: 'rule', label: 'Trennlinie', help: 'Horizontale Linie', icon: 'minus', words: 'linie trenner' },
  { id: 'date', label: 'Heutiges Datum', help: 'z. B. 16.10.2026', icon: 'calendar', words: 'datum heute' },
] as const satisfies readonly {
  /**
   * `as const` keeps the ids as literal types, while `satisfies` checks the shape without widening
   * them. An id that is used twice isn't noticed by either.
   */
  id: string
  label: string
  /**
   * Not searched: "tab" doesn't find the positions, although their help begins with "Tabelle".
   */
  help: string
  icon: EditorIconKey
  /**
   * Compared as written, while the query is folded. A word with a capital or an umlaut that
   * folding changes could never be found.
   */
  words: string
}[]

export type SlashItem = (typeof SLASH_ITEMS)[number]

/**
 * An empty query, or one of blanks, finds the whole list, since each string includes the empty
 * one.
 */
export function filterSlashItems(query: string): SlashItem[] {
  const wanted = foldForSearch(query.trim())
  return SLASH_ITEMS.filter(
    ({ label, words }) => foldForSearch(label).includes(wanted) || words.includes(wanted),
  )
}
