import { ignoring, isStorageFailure } from '@/platform/failures'
import { clearOfflineDocs } from './documents'
import { clearAllCaches } from './listCache'
import { clearNotesCache } from './notesDatabase'
import { clearOfflineIndex } from './searchIndex'
import { clearSiteCache } from './siteCache'
import { stockStore } from './stockStore'

/**
 * Removes all that this device keeps of a user although the server has it, too: others may use the device next.
 * What waits to be sent stays until its owner signs in again.
 */
export function forgetUserData() {
  clearOfflineIndex()
  clearSiteCache()
  void clearOfflineDocs()
  void clearAllCaches()
  void clearNotesCache()
  void stockStore().clear().catch(ignoring(isStorageFailure))
}
