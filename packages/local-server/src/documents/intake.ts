import { randomUUID } from 'node:crypto'
import { renameSync, rmSync } from 'node:fs'
import { parse } from 'node:path'
import { isDocTypeId } from '@vandrel/shared'
import type { Session } from '../accounts/session'
import type { Server } from '../server'
import type { StoredDocument } from './document'
import { historyEntry } from './history'

/** A file that lies complete in the upload folder, with what the client said about it. */
export interface Arrival {
  path: string
  fileName: string
  mime: string
  sizeBytes: number
  sha256: string
  clientId: string | null
  fields: Readonly<Record<string, string>>
  zoneId?: string
}

export interface Taken {
  document: StoredDocument
  duplicate: boolean
}

/**
 * Takes a file in exactly once: a capture that was sent before, or a file the firm already has, leads to
 * the document there is. Runs without a pause, so that two requests at once can't both find nothing.
 */
export function takeIn(server: Server, { account, tenant }: Session, arrival: Arrival): Taken {
  const { records } = server
  const { path, clientId, sha256, fields } = arrival
  const known = records.find(
    'documents',
    (one) =>
      one.tenantId === tenant.id &&
      ((clientId !== null && one.clientId === clientId) ||
        (one.sha256 === sha256 && one.status !== 'voided')),
  )
  if (known) {
    rmSync(path, { force: true })
    return { document: known, duplicate: true }
  }

  const id = randomUUID()
  const now = new Date().toISOString()
  const { caseId, docType } = fields
  const project = caseId ? records.get('cases', caseId) : undefined
  renameSync(path, server.files.original(id))
  const document = records.put('documents', {
    id,
    tenantId: tenant.id,
    clientId,
    createdBy: account.id,
    zoneId: arrival.zoneId ?? null,
    folderId: null,
    caseId: project?.tenantId === tenant.id ? project.id : null,
    title: parse(arrival.fileName).name || 'Dokument',
    docType: isDocTypeId(docType) ? docType : 'sonstiges',
    typeConfidence: isDocTypeId(docType) ? 1 : 0,
    status: 'processing',
    source: fields.source ?? 'upload',
    mime: arrival.mime,
    fileName: arrival.fileName,
    sizeBytes: arrival.sizeBytes,
    sha256,
    pages: [],
    documentDate: null,
    amountGross: null,
    senderId: null,
    tags: [],
    createdAt: now,
    capturedAt: fields.capturedAt ?? null,
    geo: readJson(fields.geo),
    dataClass: 'general',
    errorMessage: null,
    facts: [],
    history: [historyEntry('document.created', 'Hochgeladen', account)],
    fieldValues: {},
    filing: null,
    thumbMime: null,
  })
  server.reader.queue(document.id)
  return { document, duplicate: false }
}

function readJson(text: string | undefined): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return null
  }
}
