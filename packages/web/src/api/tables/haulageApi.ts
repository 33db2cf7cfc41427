import { post } from '../post'
import type { DrivingCheckResult } from '@vandrel/shared/wire/haulage'
import { usableRecord } from '../usableAnswer'

export const haulageApi = {
  /** Checks the activities of drivers, as a tachograph program exports them. */
  checkDrivingTimes: (csv: string, signal?: AbortSignal) =>
    post<DrivingCheckResult>('/api/spedition/lenkzeiten/pruefen', { csv }, 'same', { signal }).then(
      usableRecord,
    ),
}
