import type { FinalizeResult } from '@vandrel/shared/wire/editor'
import { isApiError } from '@/api/errors'
import { editorDocsApi } from '@/api/tables/editorDocsApi'
import { invoiceApi } from '@/api/tables/invoiceApi'
import { ignoring } from '@/platform/failures'
import { billingStatus } from './billingTypes'

/** Nothing came back, or only the word of a proxy that gave up waiting. */
const isUnanswered = (failure: unknown) => isApiError(failure) && (failure.isNetwork || failure.status >= 502)

/** Without an answer the document may be final all the same, and would refuse every further save: so it is looked at. */
export async function finalizeDocument(docId: string): Promise<FinalizeResult> {
  try {
    return await invoiceApi.finalize(docId)
  } catch (failure) {
    if (!isUnanswered(failure)) throw failure
    const doc = await editorDocsApi.get(docId).catch(ignoring(isApiError))
    if (!doc || billingStatus(doc.billing) === 'draft') throw failure
    return { doc, number: doc.billing?.number ?? '', pdfDocumentId: doc.billing?.pdfDocumentId }
  }
}
