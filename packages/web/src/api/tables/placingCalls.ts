// The calls of `ablageApi` that the capture queue needs. It starts with the app, and the whole table would, too.
import type { SkippedDocument } from '@vandrel/shared/wire/documentRecord'
import type { UploadFields } from '@vandrel/shared/wire/documents'
import type { Folder } from '@vandrel/shared/wire/folders'
import { apiRequest } from '../client'
import { apiErrorFrom } from '../errors'
import { failureFor } from '../exchange'
import { path } from '../path'
import { post } from '../post'
import { sendFile, type UploadOptions } from '../uploadDocument'

/** Files what is dropped on a filing zone. A refusal is the user's affair: only a 401 reaches start-up. */
export const uploadToDropzone = (
  zoneId: string,
  file: Blob,
  fields: UploadFields = {},
  options: UploadOptions = {},
) =>
  sendFile(path`/api/dropzones/${zoneId}/upload`, file, fields, options, (status, body, sent) =>
    status === 401 ? failureFor(status, body, sent) : apiErrorFrom(status, body),
  )

export const getFolder = (id: string, signal?: AbortSignal) =>
  apiRequest<Folder>('GET', path`/api/folders/${id}`, { signal })

export const moveDocuments = (id: string, documentIds: string[]) =>
  post<{ folder: Folder; moved: number; skipped?: SkippedDocument[] }>(
    path`/api/folders/${id}/documents`,
    { documentIds },
    'same',
  )
