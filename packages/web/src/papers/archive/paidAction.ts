import { isPaid } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'

export const PAYABLE_DOC_TYPES: readonly string[] = ['rechnung', 'mahnung']

export type PaidAction = 'pay' | 'reopen'

const isPayable = ({ docType, status }: DocumentSummary) =>
  PAYABLE_DOC_TYPES.includes(docType) && status !== 'voided' && status !== 'processing'

/** What can be done about the payment of all these documents at once. */
export function paidActionFor(docs: readonly DocumentSummary[]): PaidAction | null {
  if (docs.length === 0 || !docs.every(isPayable)) return null
  return docs.every(isPaid) ? 'reopen' : 'pay'
}
