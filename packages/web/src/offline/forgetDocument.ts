import { isApiError } from '@/api/errors'
import { ignoring, isStorageFailure } from '@/platform/failures'
import { forgetDocumentFile } from './documentFiles'
import { dropOfflineCopy } from './documents'
import { forgetOffline } from './searchIndex'

/**
 * Takes from this device all that it holds of a document which is deleted for good, or which the user may no longer
 * see. Without network it would else still be found and opened.
 */
export async function forgetDocument(id: string) {
  forgetDocumentFile(id)
  forgetOffline('document', id)
  await dropOfflineCopy(id).catch(ignoring(isStorageFailure))
}

/** A 404 without the server's own code may be a proxy's, and must not cost the user their offline copy. */
export const isDocumentGone = (failure: unknown) =>
  isApiError(failure) && failure.status === 404 && failure.code !== 'http_404'
