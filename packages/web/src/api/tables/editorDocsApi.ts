import { withOwnPositionKeys } from '@vandrel/shared'
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import type {
  AssistRequest,
  EditorDoc,
  EditorDocSave,
  EditorExport,
  EditorExportFormat,
  EditorHistoryEntry,
  EvidenceResult,
  InvoiceCheck,
  Letterhead,
  NewEditorDoc,
  SerialPreview,
  SerialRecipients,
  SerialResult,
} from '@vandrel/shared/wire/editor'
import { apiRequest, fetchBlob, type Query } from '../client'
import { path } from '../path'
import { post } from '../post'
import type { StreamEvent } from '../stream'
import { usableList, usableRecord } from '../usableAnswer'
import { api } from './api'
import { tellPapers, untoldPapers } from './filedPapers'
import { mailApi } from './mailApi'

/** A draft of the assistant may call its positions `items`: the editor would show none, and save that. */
const asEdited = (doc: EditorDoc): EditorDoc => ({ ...doc, meta: withOwnPositionKeys(doc.meta ?? {}) })

/** Whether a paper was filed from this letter. In a serial letter's title the placeholders are filled. */
async function isWrittenFrom(id: string) {
  const [title = ''] = (await api.editorDocs.get(id)).title.split('{{')
  return (paper: DocumentSummary) => paper.source === 'editor' && paper.title.startsWith(title.trim())
}

const idOf = ({ id }: { id: string }) => id

/** The documents that are written in the editor, and what the server makes of them. */
export const editorDocsApi = {
  list: (query: Query = {}, signal?: AbortSignal) => api.editorDocs.list(query, signal).then(usableList),
  get: (id: string, signal?: AbortSignal): Promise<EditorDoc> =>
    api.editorDocs.get(id, signal).then(usableRecord).then(asEdited),
  create: (body: NewEditorDoc) => api.editorDocs.create(body).then(usableRecord),
  /** Fails with 409 when another save came first. */
  save: (id: string, body: EditorDocSave) => api.editorDocs.save(id, body).then(usableRecord),
  remove: (id: string) => apiRequest('DELETE', path`/api/editor-docs/${id}`),
  history: (id: string, signal?: AbortSignal) =>
    apiRequest<EditorHistoryEntry[]>('GET', path`/api/editor-docs/${id}/history`, { signal }).then(
      usableList,
    ),

  /** Files the document in the archive. */
  export: (id: string, format: EditorExportFormat = 'pdf'): Promise<EditorExport> =>
    api.editorDocs
      .export(id, { format })
      .then(usableRecord)
      .then(tellPapers(({ document }) => [document.id])),
  file: (id: string, format: EditorExportFormat, signal?: AbortSignal) =>
    fetchBlob(path`/api/editor-docs/${id}/file`, { query: { format }, signal }),
  xrechnungCheck: (id: string, signal?: AbortSignal) =>
    apiRequest<InvoiceCheck>('GET', path`/api/editor-docs/${id}/xrechnung-check`, { signal }).then(
      usableRecord,
    ),
  serialPreview: (id: string, body: SerialRecipients) =>
    post<SerialPreview>(path`/api/editor-docs/${id}/serial`, body, 'same').then(usableRecord),
  serialCreate: (id: string, recipients: SerialRecipients, combined: boolean) =>
    post<SerialResult>(
      path`/api/editor-docs/${id}/serial`,
      { ...recipients, confirm: true, combined },
      {
        async find(since) {
          const count = recipients.partyIds.length + recipients.rows.length + Number(combined)
          const papers = await untoldPapers(since, await isWrittenFrom(id), count + 20)
          if (papers.length < count) return undefined
          const made = papers.slice(0, count)
          if (!combined) return { documents: made }
          const [whole, ...letters] = made.toSorted((a, b) => b.pageCount - a.pageCount)
          return { documents: letters, combined: whole }
        },
      },
      { timeoutMs: 180_000 },
    )
      .then(usableRecord)
      .then(tellPapers((made) => [...made.documents, ...(made.combined ? [made.combined] : [])].map(idOf))),
  /** A result that was only found again doesn't tell which enclosures are in it. */
  fileWithEvidence: (id: string, documentIds: string[]) =>
    post<Pick<EvidenceResult, 'documentId'> & Partial<EvidenceResult>>(
      path`/api/editor-docs/${id}/mit-anlagen`,
      { documentIds },
      {
        async find(since) {
          const [paper] = await untoldPapers(since, await isWrittenFrom(id))
          return paper && { documentId: paper.id }
        },
      },
      { timeoutMs: 90_000 },
    )
      .then(usableRecord)
      .then(tellPapers(({ documentId }) => [documentId])),

  letterhead: (signal?: AbortSignal) =>
    apiRequest<Letterhead>('GET', '/api/editor/letterhead', { signal }).then(usableRecord),
  assist: (body: AssistRequest, onEvent: (event: StreamEvent) => void, signal?: AbortSignal) =>
    api.editor.assist(body, onEvent, signal),
  cases: (signal?: AbortSignal) => api.cases.list({}, signal),
  mailDraft: mailApi.createDraft,
}
