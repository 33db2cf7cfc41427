export type FolderFieldType = 'text' | 'number' | 'money' | 'date' | 'checkbox' | 'select' | 'person' | 'link'

/**
 * Where a column takes its value from: facts of the document, or with an @ the document's own properties.
 * The first that isn't empty counts: `total_gross|amount_due|@amount`.
 */
export type SourcePath = string

/** A column in the table of a folder. */
export interface FolderField {
  readonly key: string
  readonly label: string
  readonly type: FolderFieldType
  /** Without it the column shows the fact with its own key. */
  readonly sourceKey?: SourcePath
  readonly required?: boolean
  /** Select: the choices. */
  readonly options?: readonly string[]
}

export function makeFolderField(
  key: string,
  label: string,
  type: FolderFieldType,
  more: Omit<FolderField, 'key' | 'label' | 'type'> = {},
): FolderField {
  return { key, label, type, ...more }
}

/** The columns that many folders have, each under a label of the folder's choice. */
export const FOLDER_FIELDS = {
  title: (label = 'Titel') => makeFolderField('title', label, 'text', { sourceKey: '@title' }),
  docType: (label = 'Typ') => makeFolderField('doc_type', label, 'text', { sourceKey: '@docType' }),
  date: (label = 'Datum') => makeFolderField('doc_date', label, 'date', { sourceKey: '@date' }),
  created: (label = 'Erfasst am') => makeFolderField('created', label, 'date', { sourceKey: '@created' }),
  amount: (label = 'Betrag') => makeFolderField('amount', label, 'money', { sourceKey: '@amount' }),
  sender: (label = 'Absender', required = false) =>
    makeFolderField('sender', label, 'text', { sourceKey: 'sender|@sender', required }),
  recipient: (label = 'Empfänger') => makeFolderField('recipient', label, 'text'),
  paid: (label = 'Bezahlt') => makeFolderField('paid', label, 'checkbox', { sourceKey: '@paid' }),
  project: (label = 'Projekt', required = false) =>
    makeFolderField('project', label, 'link', { sourceKey: '@case|project', required }),
  tags: (label = 'Schlagworte') => makeFolderField('tags', label, 'text', { sourceKey: '@tags' }),
  status: (label = 'Status') => makeFolderField('status', label, 'text', { sourceKey: '@status' }),
  invoiceNumber: (label = 'Rechnungsnr.', required = false) =>
    makeFolderField('invoice_number', label, 'text', { required }),
  grossOrDue: (label = 'Betrag', required = false) =>
    makeFolderField('amount', label, 'money', {
      sourceKey: 'total_gross|amount_due|amount|@amount',
      required,
    }),
  due: (label = 'Fällig') =>
    makeFolderField('due_date', label, 'date', { sourceKey: 'due_date|payment_due' }),
  skontoDate: () => makeFolderField('skonto_date', 'Skonto bis', 'date'),
  skontoPercent: () => makeFolderField('skonto_percent', 'Skonto %', 'number'),
  costCenter: (label = 'Kostenstelle') => makeFolderField('cost_center', label, 'text'),
  subject: (label = 'Betreff') => makeFolderField('subject', label, 'text'),
  formName: () => makeFolderField('form_name', 'Formular', 'text'),
  submittedBy: () =>
    makeFolderField('submitted_by', 'Von', 'person', { sourceKey: 'submitted_by|mitarbeiter' }),
  select: (key: string, label: string, options: readonly string[], required = false) =>
    makeFolderField(key, label, 'select', { options, required }),
}
