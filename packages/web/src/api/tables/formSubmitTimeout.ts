import { isRecord } from '@vandrel/shared'
import type { FormSubmission } from '@vandrel/shared/wire/forms'
import { DEFAULT_TIMEOUT_MS } from '../timeout'
import { uploadTimeoutFor } from '../uploadDocument'

const MAX_DEPTH = 5

/** A form with photos or signatures is as heavy as a file and gets the time of one. */
export const formSubmitTimeout = (body: FormSubmission) =>
  containsImageData(body.data) ? uploadTimeoutFor(jsonLength(body)) : DEFAULT_TIMEOUT_MS

function containsImageData(value: unknown, depth = 0): boolean {
  if (typeof value === 'string') return value.startsWith('data:image/')
  if (depth >= MAX_DEPTH || !(Array.isArray(value) || isRecord(value))) return false
  return Object.values(value).some((member) => containsImageData(member, depth + 1))
}

function jsonLength(body: unknown) {
  try {
    return JSON.stringify(body).length
  } catch {
    return 0
  }
}
