import type { LibraryAction } from '@vandrel/shared/wire/actions'
import { sessionOwner, watchSession } from '@/api/session'
import { ignoring, isLoadFailure } from '@/platform/failures'

/** The actions that were laid in for the road; none where nothing was. */
export async function stockedActions(): Promise<LibraryAction[]> {
  const isSameSession = watchSession()
  const stock = await import('./stock').catch(ignoring(isLoadFailure))
  const laidIn = await stock?.readOfflineStock(sessionOwner()?.userId)
  return (isSameSession() && laidIn?.actions) || []
}
