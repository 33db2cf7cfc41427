/*
 * Reads the fields of a PDF form and files a filled copy of it. `fill` posts the values, can
 * recognise a copy that already exists by reading its fields with `read`, and reports the
 * resulting document to `tellPapers`.
 */
import type { PdfFormFilled, PdfFormInfo, PdfFormValues } from '@vandrel/shared/wire/documentTools'
import { isSameValue } from '@/platform/changedFields'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
import { tellPapers, untoldCopies } from './filedPapers'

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
          for (const document of await untoldCopies(docId, since)) {
            const { fields } = await pdfFormApi.read(document.id)
            // One differing field rules a copy out: with `{ name: 'A' }` asked, a copy holding `B`
            // is passed over. Fields not in `values` are ignored, and a copy without any fields is
            // accepted.
            const isColleagues = fields.some(
              ({ name, value }) => name in values && !isSameValue(value, values[name]),
            )
            // `filled` is the number of values sent, not a count read from the copy.
            if (!isColleagues) return { filled: Object.keys(values).length, document }
          }
          return undefined
        },
      },
      { timeoutMs: 60_000 },
    ).then(tellPapers(({ document }) => [document.id])),
}
