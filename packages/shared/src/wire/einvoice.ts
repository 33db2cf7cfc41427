/** The server's verdict on one electronic invoice. */
export interface EInvoiceCheck {
  errors: number
  warnings: number
  /** One sentence. */
  summary: string
  /** Name of the rules that were applied. */
  ruleset?: string | null
  findings: EInvoiceFinding[]
}

export interface EInvoiceFinding {
  level: 'error' | 'warning'
  /** The rule's code. */
  rule: string
  text: string
}

export type EInvoicePayload = { pdfBase64: string } | { xml: string }

export interface EInvoiceRules {
  note: string
  rules: { code: string; title: string; xrechnungOnly: boolean }[]
}
