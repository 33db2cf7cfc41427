import type { SplitSuggestion } from '@vandrel/shared/wire/documentTools'

/** The pages that begin a new document. */
export type Cuts = ReadonlySet<number>

const REASONS = new Map([
  ['blank', 'nach Trennblatt'],
  ['page_restart', '„Seite 1“'],
  ['ai', 'KI-Vorschlag'],
])

export const cutReason = ({ points }: SplitSuggestion, page: number) =>
  REASONS.get(points.find(({ startsAt }) => startsAt === page)?.reason ?? '') ?? 'von Dir'

/** How many documents the cuts make; a part of nothing but blank pages makes none. */
export function countParts({ pageCount, blankPages }: SplitSuggestion, cuts: Cuts): number {
  const blank = new Set(blankPages)
  const starts = new Set<number>()
  let start = 1
  for (let page = 1; page <= pageCount; page += 1) {
    if (cuts.has(page)) start = page
    if (!blank.has(page)) starts.add(start)
  }
  return starts.size
}

export function toggleCut(cuts: Cuts, page: number): Cuts {
  const changed = new Set(cuts)
  if (!changed.delete(page)) changed.add(page)
  return changed
}

/** A cut only moves into a free gap. */
export const moveCut = (cuts: Cuts, from: number, to: number | null): Cuts =>
  to === null || cuts.has(to) ? cuts : toggleCut(toggleCut(cuts, from), to)
