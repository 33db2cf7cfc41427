import type {
  MicrosoftConnectStart,
  MicrosoftIntegration,
  MicrosoftPoll,
} from '@vandrel/shared/wire/microsoft'
import { apiRequest } from '../client'
import { usableRecord } from '../usableAnswer'

/** The user's connection to Microsoft 365. */
export const integrationsApi = {
  status: (signal?: AbortSignal) =>
    apiRequest<MicrosoftIntegration>('GET', '/api/integrations/microsoft', { signal }).then(usableRecord),
  connect: () =>
    apiRequest<MicrosoftConnectStart>('POST', '/api/integrations/microsoft/connect', { body: {} }).then(
      usableRecord,
    ),
  poll: () =>
    apiRequest<MicrosoftPoll>('POST', '/api/integrations/microsoft/poll', { body: {} }).then(usableRecord),
  disconnect: () =>
    apiRequest<MicrosoftIntegration>('POST', '/api/integrations/microsoft/disconnect', { body: {} }).then(
      usableRecord,
    ),
}
