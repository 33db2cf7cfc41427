import type { MicrosoftIntegration } from '@vandrel/shared/wire/microsoft'
import { apiRequest } from '../client'
import { usableRecord } from '../usableAnswer'

/** The user's connection to Microsoft 365. */
export const integrationsApi = {
  status: (signal?: AbortSignal) =>
    apiRequest<MicrosoftIntegration>('GET', '/api/integrations/microsoft', { signal }).then(usableRecord),
}
