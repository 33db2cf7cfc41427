import type { CardKind } from '@vandrel/shared'

/** What an action gives back, for the kinds of cards that say something to the user. */
export const PRODUCES_LABELS: Readonly<Partial<Record<CardKind, string>>> = {
  documents: 'Dokumente',
  document: 'Dokument',
  deadlines: 'Fristen',
  tasks: 'Aufgaben',
  confirm: 'Vorschlag zum Bestätigen',
  chart: 'Diagramm',
  table: 'Tabelle',
  form: 'Formular',
  form_draft: 'Formular-Entwurf',
  workflow_draft: 'Ablauf-Entwurf',
  draft: 'Entwurf (Brief/Angebot)',
  mail_draft: 'Mail-Entwurf',
  folder: 'Ordner',
  case: 'Projekt',
  mails: 'Mails',
  events: 'Termine',
  notice: 'Hinweis',
  capture: 'Erfassung',
  briefing: 'Überblick',
  choice: 'Rückfrage',
  suggestions: 'Vorschläge',
}
