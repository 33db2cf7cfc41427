/*
 * Holds the fixed list of action categories and looks them up by id. Both lookups go through
 * actionCategoryById, which falls back to the last entry, so callers get a category and a tone
 * even for an id the list does not know. The order of the list therefore matters twice, for
 * display and for the fallback: a new category belongs before "eigene".
 */
import type { Tone } from '../look/tone'

export interface ActionCategory {
  readonly id: string
  readonly label: string
  readonly icon: string
  readonly tone: Tone
}

/** The shelves of the action library, in display order. The last one takes what belongs to no other. */
export const ACTION_CATEGORIES: readonly ActionCategory[] = [
  { id: 'schreiben', label: 'Schreiben', icon: 'pen-nib', tone: 'yellow' },
  { id: 'mail', label: 'Mail', icon: 'envelope', tone: 'blue' },
  { id: 'ablegen', label: 'Ablegen', icon: 'inbox', tone: 'yellow' },
  { id: 'suchen', label: 'Suchen & Finden', icon: 'magnifying-glass', tone: 'blue' },
  { id: 'fristen', label: 'Fristen & Aufgaben', icon: 'calendar-check', tone: 'violet' },
  { id: 'termine', label: 'Termine', icon: 'calendar-days', tone: 'violet' },
  { id: 'pruefen', label: 'Prüfen & Freigeben', icon: 'circle-check', tone: 'rose' },
  { id: 'auswerten', label: 'Auswerten', icon: 'chart-column', tone: 'blue' },
  { id: 'steuer', label: 'Steuer & Buchhaltung', icon: 'calculator', tone: 'ink' },
  { id: 'vertraege', label: 'Verträge & Versicherungen', icon: 'file-contract', tone: 'rose' },
  { id: 'notizen', label: 'Notizen & Protokolle', icon: 'note-sticky', tone: 'yellow' },
  { id: 'formulare', label: 'Formulare & Abläufe', icon: 'rectangle-list', tone: 'violet' },
  { id: 'team', label: 'Team & Personal', icon: 'users', tone: 'teal' },
  { id: 'kunden', label: 'Kunden & Anfragen', icon: 'handshake', tone: 'teal' },
  { id: 'baustelle', label: 'Baustelle', icon: 'helmet-safety', tone: 'yellow' },
  { id: 'projekte', label: 'Projekte & Kosten', icon: 'diagram-project', tone: 'ink' },
  { id: 'kanzlei', label: 'Kanzlei & Mandate', icon: 'scale-balanced', tone: 'ink' },
  { id: 'objekte', label: 'Objekte & Mieter', icon: 'building', tone: 'teal' },
  { id: 'praxis', label: 'Praxis', icon: 'stethoscope', tone: 'rose' },
  { id: 'schule', label: 'Schule & Kita', icon: 'school', tone: 'violet' },
  { id: 'verwaltung', label: 'Verwaltung & Bürger', icon: 'landmark', tone: 'blue' },
  { id: 'haushalt', label: 'Haushalt & Privat', icon: 'house', tone: 'teal' },
  { id: 'eigene', label: 'Eigene Aktionen', icon: 'wand-magic-sparkles', tone: 'teal' },
]

/**
 * "mail" gives the category Mail, while an id that is not in the list gives "eigene". The
 * exclamation mark holds as long as the list has at least one entry.
 */
export function actionCategoryById(id: string): ActionCategory {
  return (
    ACTION_CATEGORIES.find((category) => category.id === id) ??
    ACTION_CATEGORIES[ACTION_CATEGORIES.length - 1]!
  )
}

/**
 * Accepts a missing id too, so callers need no check of their own. "fristen" gives violet; an id
 * that names no category gives the teal of the last entry.
 */
export const actionCategoryTone = (id?: string | null): Tone => actionCategoryById(id ?? '').tone
