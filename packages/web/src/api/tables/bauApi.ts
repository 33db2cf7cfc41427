import type { PaymentCheck } from '@vandrel/shared/wire/documentRecord'
import { apiRequest } from '../client'
import { path } from '../path'

/** Building sites and their suppliers. */
export const bauApi = {
  paymentCheck: (documentId: string, signal?: AbortSignal) =>
    apiRequest<PaymentCheck>('GET', path`/api/bau/payment-check/${documentId}`, { signal }),
}
