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
import { ownPapers, tellPapers, untoldPapers } from './filedPapers'
import { mailApi } from './mailApi'

/** A draft of the assistant may call its positions `items`: the editor would show none, and save that. */
const asEdited = (doc: EditorDoc): EditorDoc => ({ ...doc, meta: withOwnPositionKeys(doc.meta ?? {}) })

/** What the user has filed from this letter as it is now. In a serial letter's title the placeholders are filled. */
async function untoldLetters(id: string, since: number, count?: number) {
  const { title, updatedAt } = await api.editorDocs.get(id)
  const start = title.split('{{')[0]!.trim()
  const isWrittenFrom = (paper: DocumentSummary) => paper.source === 'editor' && paper.title.startsWith(start)
  return ownPapers(await untoldPapers(Math.max(since, Date.parse(updatedAt)), isWrittenFrom, count))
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
  /** `asked` are the letters of the preview. */
  serialCreate: (
    id: string,
    recipients: SerialRecipients,
    combined: boolean,
    asked: SerialPreview['recipients'],
  ) =>
    post<SerialResult>(
      path`/api/editor-docs/${id}/serial`,
      { ...recipients, confirm: true, combined },
      {
        async find(since) {
          const papers = await untoldLetters(id, since, asked.length + 20)
          const documents = asked.flatMap(
            ({ name }) => papers.find(({ title }) => title.endsWith(name)) ?? [],
          )
          const whole = papers.find((paper) => !documents.includes(paper))
          if (documents.length < asked.length || (combined && !whole)) return undefined
          return { documents, combined: combined ? whole : undefined }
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
          const papers = await untoldLetters(id, since)
          const whole = papers.find(({ pageCount }) => pageCount > documentIds.length) // or it is the letter alone
          return whole && { documentId: whole.id }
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
