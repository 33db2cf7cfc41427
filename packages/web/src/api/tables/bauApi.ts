import type { PaymentCheck } from '@vandrel/shared/wire/documentRecord'
import type { SupplierInquiry } from '@vandrel/shared/wire/tasks'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableRecord } from '../usableAnswer'

/** Building sites and their suppliers. */
export const bauApi = {
  paymentCheck: (documentId: string, signal?: AbortSignal) =>
    apiRequest<PaymentCheck>('GET', path`/api/bau/payment-check/${documentId}`, { signal }),
  inquiry: (taskId: string, signal?: AbortSignal) =>
    apiRequest<SupplierInquiry>('GET', path`/api/bau/tasks/${taskId}/inquiry`, { signal }).then(usableRecord),
}
