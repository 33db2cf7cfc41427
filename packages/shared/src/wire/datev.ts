export type ChartOfAccounts = 'SKR03' | 'SKR04'

/** How the tax adviser keeps the firm's books. */
export interface DatevNumbers {
  advisorNumber: number | null
  clientNumber: number | null
  chart: ChartOfAccounts
  /** The month, from 1 to 12. */
  fiscalYearStart: number
  advisorEmail: string | null
}

export interface DatevSettings extends DatevNumbers {
  /** Both numbers are there, so a batch can be made. */
  ready: boolean
}

export interface DatevBooking {
  documentId: string
  party: string
  title: string
  date: string
  invoiceNumber: string | null
  konto: string
  gegenkonto: string
  accountReason: string
  amount: number
}

export interface DatevNote {
  documentId: string
  title: string
  reason: string
  /** The document is left out of the batch. */
  excluded: boolean
}

export interface DatevPreview {
  periodLabel: string
  total: number
  lastExportAt: string | null
  bookings: DatevBooking[]
  notes: DatevNote[]
}

/** A month's bookings, made into files for the adviser. */
export interface DatevExport {
  id: string
  period: string
  periodLabel: string
  count: number
  total: number
  createdAt: string
  /** `workflow` when nobody pressed the button. */
  createdVia: string
  fileName: string
}
