/*
 * Reads, starts, polls and ends the user's Microsoft connection. The three steps that are not
 * plain reads go through post with 'same', and every answer passes usableRecord before a screen
 * gets it. Only the status read takes an abort signal.
 */
import type {
  MicrosoftConnectStart,
  MicrosoftIntegration,
  MicrosoftPoll,
} from '@vandrel/shared/wire/microsoft'
import { apiRequest } from '../client'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

/** The user's connection to Microsoft 365. */
export const integrationsApi = {
  status: (signal?: AbortSignal) =>
    apiRequest<MicrosoftIntegration>('GET', '/api/integrations/microsoft', { signal }).then(usableRecord),
  connect: () =>
    post<MicrosoftConnectStart>('/api/integrations/microsoft/connect', {}, 'same').then(usableRecord),
  poll: () => post<MicrosoftPoll>('/api/integrations/microsoft/poll', {}, 'same').then(usableRecord),
  disconnect: () =>
    post<MicrosoftIntegration>('/api/integrations/microsoft/disconnect', {}, 'same').then(usableRecord),
}
