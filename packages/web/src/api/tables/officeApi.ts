/*
 * Previews office documents, reads and fills templates, and keeps the firm's document kinds.
 * Filling is the involved part: it posts the values, can rebuild the answer from a copy that
 * already exists, and finally hands the new document's id to `tellPapers`. The document kinds are
 * plain calls beside it.
 */
import type {
  DocKind,
  DocKindInput,
  DocKindMatch,
  OfficePreviewContent,
  TemplateFillRequest,
  TemplateFillResult,
  TemplateInfo,
} from '@vandrel/shared/wire/office'
import { apiRequest } from '../client'
import { path } from '../path'
import { inList, post } from '../post'
import { tellPapers, untoldCopies } from './filedPapers'

/** Word and Excel files, and the kinds of documents that a firm defines for itself. */
export const officeApi = {
  preview: (documentId: string, signal?: AbortSignal) =>
    apiRequest<OfficePreviewContent>('GET', path`/api/documents/${documentId}/office-preview`, { signal }),
  // Null and an empty `partyId` both become undefined, so no blank party is asked for.
  template: (documentId: string, partyId?: string | null, signal?: AbortSignal) =>
    apiRequest<TemplateInfo>('GET', path`/api/documents/${documentId}/template`, {
      query: { partyId: partyId || undefined },
      signal,
    }),
  fill: (documentId: string, body: TemplateFillRequest) =>
    post<TemplateFillResult>(
      path`/api/documents/${documentId}/template/fill`,
      { ...body, confirm: true },
      {
        // Takes the first copy that `untoldCopies` returns and builds the answer `fill` would have
        // given. The copy does not say which placeholders stayed empty, so the template is read
        // again for the same party.
        async find(since) {
          const [document] = await untoldCopies(documentId, since)
          if (!document) return undefined
          const { placeholders } = await officeApi.template(documentId, body.partyId)
          // A placeholder is missing when neither the caller nor the template has a value for it.
          // With `name` prefilled as `Weber`, `date` without a value and `values` of `{ date: ''
          // }`, only `date` is missing; an empty string counts as no value.
          const missing = placeholders.filter(({ key, value }) => !(body.values[key] || value))
          return { document, missing: missing.map(({ key }) => key) }
        },
      },
    ).then(tellPapers(({ document }) => [document.id])),

  kinds: (signal?: AbortSignal): Promise<{ items: DocKind[] }> =>
    apiRequest<{ items: DocKind[] }>('GET', '/api/doc-kinds', { signal }),
  // Only the name is handed over for the comparison, not the keywords.
  createKind: (body: DocKindInput) =>
    post<DocKind>('/api/doc-kinds', body, inList(officeApi.kinds, { name: body.name })),
  updateKind: (id: string, patch: Pick<DocKindInput, 'keywords'>) =>
    apiRequest('PATCH', path`/api/doc-kinds/${id}`, { body: patch }),
  removeKind: (id: string) => apiRequest('DELETE', path`/api/doc-kinds/${id}`),
  kindOf: (documentId: string, signal?: AbortSignal) =>
    apiRequest<DocKindMatch>('GET', path`/api/documents/${documentId}/doc-kind`, { signal }),
}
