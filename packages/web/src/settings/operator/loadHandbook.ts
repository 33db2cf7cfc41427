import type { DevHandbook } from '@vandrel/shared/wire/operator'
import { ApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { operatorApi } from '@/api/tables/operatorApi'

let kept: DevHandbook | null = null
onSessionEnd(() => (kept = null)) // the next user may be no developer

/** The server's handbook; asked for once, and again with `fresh`. */
export async function loadHandbook({
  fresh = false,
  signal,
}: { fresh?: boolean; signal?: AbortSignal } = {}) {
  if (kept && !fresh) return kept
  const answer = await operatorApi.handbook(signal)
  if (typeof answer?.html !== 'string')
    throw new ApiError(502, 'unusable_answer', 'Das Handbuch kam unvollständig an.')
  return (kept = answer)
}
