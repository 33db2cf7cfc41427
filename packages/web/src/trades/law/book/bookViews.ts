import { DEADLINE_BOOK_FILTERS } from '@vandrel/shared'
import type { DeadlineBookFilter } from '@vandrel/shared/wire/law'
import type { LocationQuery } from 'vue-router'

/** The lists of the deadline book, and the daily control of what goes out. */
export type DeadlineBookView = DeadlineBookFilter | 'ausgang'

export const BOOK_VIEWS: readonly { value: DeadlineBookView; label: string; icon?: string }[] = [
  { value: 'offen', label: 'Offen' },
  { value: 'heute', label: 'Heute' },
  { value: 'woche', label: 'Diese Woche' },
  { value: 'ungeprueft', label: 'Ungeprüft' },
  { value: 'erledigt', label: 'Erledigt' },
  { value: 'alle', label: 'Alle' },
  { value: 'ausgang', label: 'Ausgangskontrolle', icon: 'clipboard-check' },
]

/** What the address asks for: a list of the book, and the case file it is narrowed to. */
export function readBookQuery({ ansicht, akte }: LocationQuery) {
  const known: readonly DeadlineBookView[] = [...DEADLINE_BOOK_FILTERS, 'ausgang']
  return {
    view: known.find((view) => view === ansicht) ?? 'offen',
    caseId: typeof akte === 'string' ? akte : '',
  }
}

/** The address with another view or case file; everything else in it stays. */
export function bookQueryOf(query: LocationQuery, view: DeadlineBookView, caseId: string): LocationQuery {
  const { ansicht: _view, akte: _case, ...others } = query
  return { ...others, ...(view !== 'offen' && { ansicht: view }), ...(caseId && { akte: caseId }) }
}
