import type { PaletteCommand, PaletteKind } from './paletteEntries'

export interface PaletteGroup {
  kind: PaletteKind
  label: string
  items: PaletteCommand[]
}

/** In the order in which they show. `untyped`: how many entries show at most before anything is typed. */
const GROUPS: readonly { kind: PaletteKind; label: string; untyped?: number }[] = [
  { kind: 'command', label: 'Befehle' },
  { kind: 'view', label: 'Ansichten' },
  { kind: 'action', label: 'Aktionen', untyped: 0 },
  { kind: 'conversation', label: 'Pendro', untyped: 5 },
  { kind: 'document', label: 'Dokumente', untyped: 0 },
]

const BEFORE_WORD = /[\s\-/„“"(]/

/** Unlike the archive's search it keeps signs, so that "?" and "§" can be looked for. */
const fold = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('ä', 'ae')
    .replaceAll('ö', 'oe')
    .replaceAll('ü', 'ue')
    .replaceAll('ß', 'ss')
    .trim()

function scoreTerm(term: string, label: string, extra: string): number {
  const first = label.indexOf(term)
  if (first < 0) return extra.includes(term) ? 1 : 0
  if (first === 0) return 4
  for (let at = first; at > 0; at = label.indexOf(term, at + 1))
    if (BEFORE_WORD.test(label.charAt(at - 1))) return 3
  return 2
}

/** The higher, the better the entry answers the query; 0 when one of its words is found nowhere. */
export function scorePaletteItem({ label, hint = '', words = '' }: PaletteCommand, query: string): number {
  const terms = fold(query).split(/\s+/).filter(Boolean)
  if (terms.length === 0) return 1
  const [foldedLabel, extra] = [fold(label), fold(`${hint} ${words}`)]
  const scores = terms.map((term) => scoreTerm(term, foldedLabel, extra))
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score)
}

export function groupPaletteItems(
  items: readonly PaletteCommand[],
  query: string,
  perGroup = 6,
): PaletteGroup[] {
  return GROUPS.flatMap(({ kind, label, untyped = perGroup }) => {
    const best = items
      .filter((item) => item.kind === kind)
      .map((item) => ({ item, score: scorePaletteItem(item, query) }))
      .filter(({ score }) => score > 0)
      .sort((a, b) => b.score - a.score)
      .slice(0, query.trim() ? perGroup : untyped)
    return best.length > 0 ? { kind, label, items: best.map(({ item }) => item) } : []
  })
}
