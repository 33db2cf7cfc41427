/*
 * Reads and changes notebooks, sections, notes, note versions and attached files. Most answers
 * pass through a `usable…` check before the caller gets them; calls typed `unknown` hand on
 * whatever came. Creating a notebook, a section or a file also supplies a lookup for something
 * already stored that fits the request, and these lookups use the table's own reading calls. Note
 * bodies are fetched one at a time with `get`, and files come as blobs.
 */
import type {
  FullNote,
  NewNote,
  NewNoteFile,
  Note,
  Notebook,
  NotebookSharing,
  NoteFile,
  NoteOrder,
  NotePatch,
  NoteSave,
  NoteSaveResult,
  NoteSearchHit,
  NoteSection,
  NoteVersion,
} from '@vandrel/shared/wire/notes'
import { apiRequest, fetchBlob } from '../client'
import { path } from '../path'
import { inList, isMadeFrom, post } from '../post'
import { usableList, usablePage, usableRecord } from '../usableAnswer'

/**
 * Two minutes, for `addFile` alone: its JSON body carries the whole file as base64.
 */
const UPLOAD_TIMEOUT_MS = 120_000

export interface NotesQuery {
  notebookId?: string
  /**
   * For `trash` and `pinned`, false means the same as leaving them out.
   */
  trash?: boolean
  pinned?: boolean
}

/** The server reads any value of such a parameter as yes. */
const flag = (isOn: boolean | undefined) => (isOn ? 1 : undefined)

/** Notebooks, their sections and their pages. `save` and `patch` are for the notes' sync queue. */
export const notesApi = {
  notebooks: (signal?: AbortSignal): Promise<Notebook[]> =>
    apiRequest<Notebook[]>('GET', '/api/notebooks', { signal }).then(usableList),
  // The values given to `inList` describe a notebook just after its creation: owned by the user
  // and still without pages. One of the same name that already has pages does not fit that
  // description.
  createNotebook: (body: { name: string }) =>
    post<Notebook>(
      '/api/notebooks',
      body,
      inList(notesApi.notebooks, { ...body, isOwner: true, pageCount: 0 }),
    ).then(usableRecord),
  patchNotebook: (id: string, body: Partial<NotebookSharing & { name: string }>) =>
    apiRequest<Notebook>('PATCH', path`/api/notebooks/${id}`, { body }).then(usableRecord),
  deleteNotebook: (id: string) => apiRequest<unknown>('DELETE', path`/api/notebooks/${id}`),

  createSection: (notebookId: string, body: { name: string }) =>
    post<NoteSection>(
      path`/api/notebooks/${notebookId}/sections`,
      body,
      inList(async () => {
        // Sections have no list call of their own, so they are read from their notebook. If the
        // notebook is gone or has none, the empty list means nothing is found, and no error is
        // thrown.
        const notebook = (await notesApi.notebooks()).find(({ id }) => id === notebookId)
        return notebook?.sections ?? []
      }, body),
    ).then(usableRecord),
  patchSection: (id: string, body: Partial<Omit<NoteSection, 'id'>>) =>
    apiRequest<unknown>('PATCH', path`/api/note-sections/${id}`, { body }),
  deleteSection: (id: string) => apiRequest<unknown>('DELETE', path`/api/note-sections/${id}`),

  // The two flags are taken out of the query because a plain `false` would count as yes. `{
  // notebookId: 'a', trash: false, pinned: true }` becomes `notebookId: 'a'`, `trash: undefined`,
  // `pinned: 1`.
  list: ({ trash, pinned, ...query }: NotesQuery = {}, signal?: AbortSignal) =>
    apiRequest<{ items: Note[] }>('GET', '/api/notes', {
      query: { ...query, trash: flag(trash), pinned: flag(pinned) },
      signal,
    }).then(usablePage),
  get: (id: string, signal?: AbortSignal): Promise<FullNote> =>
    apiRequest<FullNote>('GET', path`/api/notes/${id}`, { signal }).then(usableRecord),
  create: (body: NewNote, timeoutMs?: number) =>
    post<Note>('/api/notes', body, 'same', { timeoutMs }).then(usableRecord),
  save: (id: string, body: NoteSave) =>
    apiRequest<NoteSaveResult>('PUT', path`/api/notes/${id}`, { body, merges: true }).then(usableRecord),
  patch: (id: string, body: NotePatch) =>
    apiRequest<unknown>('PATCH', path`/api/notes/${id}`, { body, merges: true }),
  trash: (id: string) => apiRequest<unknown>('DELETE', path`/api/notes/${id}`),
  // The `final` parameter is all that sets this request apart from the one `trash` sends.
  purge: (id: string) => apiRequest<unknown>('DELETE', path`/api/notes/${id}`, { query: { final: 1 } }),
  restore: (id: string) => post<unknown>(path`/api/notes/${id}/restore`, {}, 'same'),
  reorder: (body: NoteOrder) => post<unknown>('/api/notes/reorder', body, 'same'),

  versions: (id: string, signal?: AbortSignal) =>
    apiRequest<NoteVersion[]>('GET', path`/api/notes/${id}/versions`, { signal }).then(usableList),
  version: (id: string, versionId: string, signal?: AbortSignal) =>
    apiRequest<NoteVersion & Pick<FullNote, 'content'>>('GET', path`/api/notes/${id}/versions/${versionId}`, {
      signal,
    }).then(usableRecord),
  restoreVersion: (id: string, versionId: string) =>
    post<FullNote>(path`/api/notes/${id}/versions/${versionId}/restore`, {}, 'same').then(usableRecord),

  addFile: (id: string, body: NewNoteFile) =>
    post<NoteFile>(
      path`/api/notes/${id}/files`,
      body,
      {
        // Looks among the note's files for one with the same file name, then downloads each
        // candidate in turn and takes the first with the same number of bytes. The blob is fetched
        // to measure what is really stored.
        async find() {
          // `atob` yields one character per byte, so `QUJD` gives `ABC` and a size of 3, where the
          // base64 text has 4. It throws on a data URL, so `dataBase64` must hold the bare base64.
          const size = atob(body.dataBase64).length
          for (const file of (await notesApi.get(id)).files.filter(isMadeFrom({ fileName: body.fileName })))
            if ((await notesApi.fileBlob(id, file)).size === size) return file
          return undefined
        },
      },
      { timeoutMs: UPLOAD_TIMEOUT_MS },
    ).then(usableRecord),
  // `mayBePage` is true for a file that is itself a web page, judged by the end of its name:
  // `Plan.HTML` and `a.htm` count, `plan.html.pdf` does not.
  fileBlob: (id: string, file: NoteFile): Promise<Blob> =>
    fetchBlob(path`/api/notes/${id}/files/${file.id}`, { mayBePage: /\.html?$/i.test(file.fileName) }),
  removeFile: (id: string, fileId: string) =>
    apiRequest<unknown>('DELETE', path`/api/notes/${id}/files/${fileId}`),
  pdf: (id: string) => fetchBlob(path`/api/notes/${id}/pdf`),

  search: (q: string, signal?: AbortSignal) =>
    apiRequest<{ items: NoteSearchHit[] }>('GET', '/api/notes/search', { query: { q }, signal }).then(
      usablePage,
    ),
  // The answer is typed `unknown` and not checked, so the caller must test its shape before using
  // it.
  mentions: (q: string, signal?: AbortSignal) =>
    apiRequest<unknown>('GET', '/api/notes/mentions', { query: { q }, signal }),
}
