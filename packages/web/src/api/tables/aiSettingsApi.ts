import type {
  AiModels,
  AiSettings,
  AiSettingsPatch,
  ConnectionTest,
  ConnectionTestResult,
  UsagePeriod,
  UsageReport,
} from '@vandrel/shared/wire/ai'
import { apiRequest } from '../client'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

/** Which provider answers for the firm, and how much it was used. */
export const aiSettingsApi = {
  /** 403 for those who may not see the settings. */
  get: (signal?: AbortSignal) =>
    apiRequest<AiSettings>('GET', '/api/settings/ai', { signal }).then(usableRecord),
  update: (patch: AiSettingsPatch) =>
    apiRequest<AiSettings>('PUT', '/api/settings/ai', { body: patch }).then(usableRecord),
  /** Back to the server's default. */
  reset: () => apiRequest<AiSettings>('DELETE', '/api/settings/ai').then(usableRecord),
  test: (probe: ConnectionTest = {}, signal?: AbortSignal) =>
    post<ConnectionTestResult>('/api/settings/ai/test', probe, 'same', { signal, timeoutMs: 60_000 }).then(
      usableRecord,
    ),
  models: (signal?: AbortSignal) =>
    apiRequest<AiModels>('GET', '/api/ai/models', { signal }).then(usableRecord),
  usage: (period: UsagePeriod, scope?: 'me' | 'all', signal?: AbortSignal) =>
    apiRequest<UsageReport>('GET', '/api/usage', { query: { period, scope }, signal }).then(usableRecord),
}
