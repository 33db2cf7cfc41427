import type { HvUnit } from '@vandrel/shared/wire/rental'
import { apiRequest } from '../client'

/** The rental units of a property management. */
export const hvApi = {
  units: (signal?: AbortSignal) => apiRequest<{ items: HvUnit[] }>('GET', '/api/hv/units', { signal }),
}
