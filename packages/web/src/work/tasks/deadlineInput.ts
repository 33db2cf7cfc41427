export const DEADLINE_SHEET_KINDS = [
  { id: 'custom', label: 'Frist' },
  { id: 'payment', label: 'Zahlung' },
  { id: 'objection', label: 'Einspruch' },
  { id: 'cancellation', label: 'Kündigung' },
  { id: 'appointment', label: 'Termin' },
  { id: 'reminder', label: 'Erinnerung' },
] as const

export type DeadlineSheetKind = (typeof DEADLINE_SHEET_KINDS)[number]['id']

/** What the sheet for a new deadline holds. */
export interface DeadlineInput {
  title: string
  /** ISO day, or empty. */
  dueDate: string
  kind: DeadlineSheetKind
  caseId: string | null
  note: string
}

export const emptyDeadlineInput = (caseId: string | null = null, dueDate = ''): DeadlineInput => ({
  title: '',
  dueDate,
  kind: 'custom',
  caseId,
  note: '',
})

/** The German messages by field; an empty record is a valid deadline. */
export function validateDeadlineInput({
  title,
  dueDate,
}: DeadlineInput): Partial<Record<'title' | 'dueDate', string>> {
  return {
    ...(title.trim() ? {} : { title: 'Gib der Frist bitte einen Namen.' }),
    ...(/^\d{4}-\d{2}-\d{2}$/.test(dueDate) ? {} : { dueDate: 'Wähle bitte ein Datum.' }),
  }
}

/** What is sent to the server: tidy texts, and only what was filled in. */
export function deadlineInputPayload({ title, dueDate, kind, caseId, note }: DeadlineInput) {
  return {
    title: title.trim().replace(/\s+/g, ' '),
    dueDate,
    kind: DEADLINE_SHEET_KINDS.some(({ id }) => id === kind) ? kind : ('custom' as const),
    ...(caseId ? { caseId } : {}),
    ...(note.trim() ? { note: note.trim() } : {}),
  }
}
