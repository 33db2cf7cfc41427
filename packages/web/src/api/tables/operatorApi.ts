import type { AuthSession } from '@vandrel/shared/wire/session'
import { apiRequest } from '../client'

/** What the operator of a server offers. */
export const operatorApi = {
  /** A session in the public demo firm. */
  demoStart: () => apiRequest<AuthSession>('POST', '/api/demo/start', { body: {}, auth: false }),
}
