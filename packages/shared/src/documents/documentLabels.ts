/*
 * Gives the German words for a document's status and data class. The record of status labels
 * doubles as the list of valid statuses: the type guard looks a string up in it, and the label
 * function goes through that guard.
 */
import type { DataClass, DocumentStatus } from '../wire/documents'

/** As tables and saved searches word a status. The status chip has words of its own. */
export const DOCUMENT_STATUS_LABELS: Readonly<Record<DocumentStatus, string>> = {
  processing: 'Wird gelesen',
  needs_review: 'Braucht Dich',
  filed: 'Abgelegt',
  error: 'Fehler',
  voided: 'Ungültig',
}

/**
 * Asks for own keys only, so an inherited name such as "constructor" does not pass as a status.
 */
export const isDocumentStatus = (status: string): status is DocumentStatus =>
  Object.hasOwn(DOCUMENT_STATUS_LABELS, status)

/**
 * A status without a label is shown as it came.
 */
export const documentStatusLabel = (status: string) =>
  isDocumentStatus(status) ? DOCUMENT_STATUS_LABELS[status] : status

export const DATA_CLASSES: readonly DataClass[] = ['general', 'finance', 'personnel', 'health']

export const DATA_CLASS_INFO: Readonly<Record<DataClass, { label: string; hint: string }>> = {
  general: { label: 'Allgemeine Unterlagen', hint: 'Briefe, Angebote, Lieferscheine, Protokolle' },
  finance: { label: 'Finanzen', hint: 'Rechnungen, Kontoauszüge, Belege' },
  personnel: { label: 'Personaldaten', hint: 'Lohnabrechnungen, Verträge mit Mitarbeitenden, Bewerbungen' },
  health: {
    label: 'Gesundheitsdaten',
    hint: 'Befunde, Arztbriefe, Krankmeldungen, Pflege- und Kinderakten (gleich streng)',
  },
}
