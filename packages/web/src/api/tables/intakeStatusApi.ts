import type { IntakeStatus } from '@vandrel/shared/wire/dataTransfer'
import { apiRequest } from '../client'

/** Whether incoming files are checked for viruses. */
export const intakeStatusApi = {
  status: (signal?: AbortSignal) => apiRequest<IntakeStatus>('GET', '/api/intake/status', { signal }),
}
