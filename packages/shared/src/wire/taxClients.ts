import type { TaxReturn } from '../firm/taxReturns'

/** How often a return is due. */
export type FilingRhythm = 'monat' | 'quartal' | 'jahr' | 'keine'

/** What a tax office enters about a client. */
export interface TaxClientDetails {
  name: string
  kind: 'firma' | 'person'
  email: string | null
  steuernummer: string | null
  /** The adviser's number at DATEV, and the client's. */
  beraterNr: string | null
  mandantNr: string | null
  /** Of the advance VAT returns. */
  ustRhythmus: FilingRhythm
  /** These are due a month later. */
  dauerfrist: boolean
  lohnRhythmus: FilingRhythm
  erklaerungen: TaxReturn[]
}

export interface TaxClient extends TaxClientDetails {
  id: string
  /** The client's case file, made along with the client. */
  caseId: string
}

export interface TaxDeadline {
  mandantId: string
  mandantName: string
  kind: string
  period: string
  label: string
  dueDate: string
  /** How the day follows, and from which law. */
  rule: string
  law: string
}

/** An assessment or a filed return in the archive. */
export interface TaxDocumentRef {
  id: string
  title: string
  createdAt: string
}

export interface TaxSourceValue {
  value: number
  page: number
  quote: string
}

export interface TaxComparisonRow {
  key: string
  label: string
  /** `gleich` when both values agree. */
  status: string
  diff: number | null
  erklaerung: TaxSourceValue | null
  bescheid: TaxSourceValue | null
}

export interface TaxComparison {
  abweichungen: number
  /** Until when an objection is possible. */
  einspruchBis: string | null
  rows: TaxComparisonRow[]
  hint: string
}

export interface QuestionnaireLink {
  /** An absolute address, or a path of the app. */
  link: string
  fields: readonly unknown[]
}
