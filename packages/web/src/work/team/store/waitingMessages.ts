import { isSameOwner, sessionOwner } from '@/api/session'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { defaultOutboxStore } from './outboxRecords'
import { isTeamStarted } from './unreadSummary'

/** Starts the messenger when a former visit has left something to send, or to tell. The store itself loads only then. */
export async function sendWaitingMessages() {
  if (isTeamStarted.value) return
  const stored = await defaultOutboxStore().all().catch(ignoring(isStorageFailure))
  if (!stored?.some((record) => isSameOwner(record, sessionOwner()))) return
  const { useTeamStore } = await import('./teamStore')
  await useTeamStore().start()
}
