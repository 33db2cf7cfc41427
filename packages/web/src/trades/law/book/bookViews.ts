import type { DeadlineBookFilter } from '@vandrel/shared/wire/law'
import type { LocationQuery } from 'vue-router'

/** The lists of the deadline book, and the daily control of what goes out. */
export type DeadlineBookView = DeadlineBookFilter | 'ausgang'

const BOOK_VIEWS: readonly { value: DeadlineBookView; label: string; icon?: string }[] = [
  { value: 'offen', label: 'Offen' },
  { value: 'heute', label: 'Heute' },
  { value: 'woche', label: 'Diese Woche' },
  { value: 'ungeprueft', label: 'Ungeprüft' },
  { value: 'erledigt', label: 'Erledigt' },
  { value: 'alle', label: 'Alle' },
  { value: 'ausgang', label: 'Ausgangskontrolle', icon: 'clipboard-check' },
]

/** The control is of the whole office, and its remarks name other clients: guests may be clients themselves. */
export const bookViewsFor = (canWrite: boolean) =>
  BOOK_VIEWS.filter(({ value }) => canWrite || value !== 'ausgang')

/** What the address asks for: one of the `views`, and the case file it is narrowed to. */
export function readBookQuery({ ansicht, akte }: LocationQuery, views: typeof BOOK_VIEWS) {
  return {
    view: views.find(({ value }) => value === ansicht)?.value ?? 'offen',
    caseId: typeof akte === 'string' ? akte : '',
  }
}

/** The address with another view or case file; everything else in it stays. */
export function bookQueryOf(query: LocationQuery, view: DeadlineBookView, caseId: string): LocationQuery {
  const { ansicht: _view, akte: _case, ...others } = query
  return { ...others, ...(view !== 'offen' && { ansicht: view }), ...(caseId && { akte: caseId }) }
}
