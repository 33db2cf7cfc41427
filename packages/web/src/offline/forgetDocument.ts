import { ignoring, isStorageFailure } from '@/platform/failures'
import { dropWorkerLists } from '@/platform/workerLists'
import { forgetDocumentFile } from './documentFiles'
import { dropOfflineCopy } from './documents'
import { forgetOffline } from './searchIndex'

/**
 * Takes from this device all that it holds of a document which is deleted for good, or which the user may no longer
 * see. Without network it would else still be found and opened.
 */
export async function forgetDocument(id: string) {
  dropWorkerLists()
  forgetDocumentFile(id)
  forgetOffline('document', id)
  await dropOfflineCopy(id).catch(ignoring(isStorageFailure))
}
