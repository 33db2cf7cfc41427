import type { PdfFormFilled, PdfFormInfo, PdfFormValues } from '@vandrel/shared/wire/documentTools'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { tellPapers, untoldCopy } from './filedPapers'

/** The fields of a fillable PDF. Filling files a copy; the form stays as it is. */
export const pdfFormApi = {
  read: (docId: string, signal?: AbortSignal) =>
    apiRequest<PdfFormInfo>('GET', path`/api/documents/${docId}/pdf-form`, { signal }),
  fill: (docId: string, values: PdfFormValues, flatten: boolean) =>
    post<PdfFormFilled>(
      path`/api/documents/${docId}/pdf-form`,
      { values, flatten },
      {
        async find(since) {
          const document = await untoldCopy(docId, since)
          return document && { filled: Object.keys(values).length, document }
        },
      },
      { timeoutMs: 60_000 },
    ).then(tellPapers(({ document }) => [document.id])),
}
