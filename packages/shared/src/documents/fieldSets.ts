import { DOC_TYPES, isDocTypeId, type DocTypeId, type FieldDef } from './documentTypes'

/** What a document can be used for. The first use that knows its type says which facts it still needs. */
export const FIELD_SET_USES = ['datev', 'payment', 'cancel', 'defect'] as const

export type FieldSetUse = (typeof FIELD_SET_USES)[number]

export interface FieldSet {
  readonly label: string
  /** The keys of the facts that the use needs, by document type. */
  readonly fields: Readonly<Partial<Record<DocTypeId, readonly string[]>>>
}

export const FIELD_SETS: Readonly<Record<FieldSetUse, FieldSet>> = {
  datev: {
    label: 'DATEV-Export',
    fields: {
      rechnung: ['invoice_date', 'total_gross', 'cost_center'],
      gutschrift: ['invoice_date', 'total_gross', 'cost_center'],
      quittung: ['receipt_date', 'total_gross'],
    },
  },
  payment: {
    label: 'Überweisung',
    fields: {
      rechnung: ['iban', 'total_gross', 'invoice_number'],
      mahnung: ['amount_due', 'invoice_number'],
    },
  },
  cancel: {
    label: 'Kündigung',
    fields: { vertrag: ['counterparty', 'cancellation_deadline'] },
  },
  defect: {
    label: 'Mängelanzeige verschicken',
    fields: { maengelanzeige: ['defect', 'fix_by', 'responsible'] },
  },
}

/** The facts of a document type that hold a single value, which can be searched for. */
export function extractableFields(docType: string): FieldDef[] {
  if (!isDocTypeId(docType)) return []
  return DOC_TYPES[docType].fields.filter(({ type }) => type !== 'list' && type !== 'boolean')
}
