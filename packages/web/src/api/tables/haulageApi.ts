import type { DrivingCheckResult } from '@vandrel/shared/wire/haulage'
import { apiRequest } from '../client'
import { usableRecord } from '../usableAnswer'

export const haulageApi = {
  /** Checks the activities of drivers, as a tachograph program exports them. */
  checkDrivingTimes: (csv: string, signal?: AbortSignal) =>
    apiRequest<DrivingCheckResult>('POST', '/api/spedition/lenkzeiten/pruefen', {
      body: { csv },
      signal,
    }).then(usableRecord),
}
