import { isApiError } from '@/api/errors'

/**
 * The server itself gave no answer, so the device's own state stands in and what was typed may wait. A guest network's
 * page is no answer, and an aborted call says nothing about the line.
 */
export const isMissingNetwork = (error: unknown): boolean =>
  isApiError(error) &&
  !error.isAborted &&
  (error.status === 0 || error.code === 'timeout' || error.code === 'unusable_answer')
