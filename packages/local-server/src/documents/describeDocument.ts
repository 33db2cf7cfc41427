import { todayIso } from '@vandrel/shared'
import { folderPath } from '../filing/folders'
import { describeDeadline } from '../office/deadlines'
import { describeTask } from '../office/tasks'
import type { Server } from '../server'
import type { Deadline, StoredDocument } from './document'

const PREVIEW_CHARACTERS = 2000

export function describeSummary(server: Server, document: StoredDocument) {
  const { id, title, docType, typeConfidence, status, source, mime, documentDate, amountGross, tags } =
    document
  const sender = document.senderId ? server.records.get('parties', document.senderId) : undefined
  const project = document.caseId ? server.records.get('cases', document.caseId) : undefined
  return {
    id,
    title,
    docType,
    typeConfidence,
    status,
    source,
    mime,
    pageCount: Math.max(1, document.pages.length),
    documentDate,
    amountGross,
    currency: 'EUR',
    isEinvoice: false,
    sender: sender ? { id: sender.id, name: sender.name } : null,
    case: project && { id: project.id, name: project.name, number: project.number, kind: project.kind },
    tags,
    chips: chipsOf(deadlinesOf(server, id)),
    createdAt: document.createdAt,
    dataClass: document.dataClass,
  }
}

export function describeDetail(server: Server, document: StoredDocument) {
  const text = server.records.get('texts', document.id)?.text ?? ''
  return {
    ...describeSummary(server, document),
    fileName: document.fileName,
    sizeBytes: document.sizeBytes,
    sha256: document.sha256,
    pages: document.pages,
    capturedAt: document.capturedAt,
    geo: document.geo,
    errorMessage: document.errorMessage,
    summary: null,
    textPreview: text.slice(0, PREVIEW_CHARACTERS),
    receivedAt: document.createdAt,
    receivedSource: document.source === 'camera' || document.source === 'share' ? document.source : 'upload',
    receivedQuote: null,
    filingNo: null,
    folder: describePlace(server, document.folderId),
    facts: document.facts,
    links: [],
    deadlines: deadlinesOf(server, document.id).map((one) => describeDeadline(server, one)),
    tasks: server.records
      .list('tasks', ({ documentId }) => documentId === document.id)
      .map((task) => describeTask(server, task)),
    history: document.history,
    organizedSummary: describeFiling(server, document),
  }
}

export function describeFiling(server: Server, { id, filing }: StoredDocument) {
  if (!filing) return null
  const place = filing.folder && describePlace(server, filing.folder.id)
  return {
    ...filing,
    folder: place && { ...place, by: filing.folder!.by, reason: filing.folder!.reason },
    tags: { added: [] },
    links: [],
    deadlines: deadlinesOf(server, id).map(({ id: deadlineId, kind, title, dueDate }) => ({
      id: deadlineId,
      kind,
      title,
      dueDate,
    })),
    deviations: [],
  }
}

export function describePlace(server: Server, folderId: string | null) {
  const folder = folderId ? server.records.get('folders', folderId) : undefined
  if (!folder) return null
  const { id, name, icon, color, kind } = folder
  return { id, name, icon, color, kind, path: folderPath(server, folder) }
}

function deadlinesOf({ records }: Server, documentId: string): Deadline[] {
  return records.list('deadlines', (deadline) => deadline.documentId === documentId)
}

function chipsOf(deadlines: Deadline[]) {
  const [next] = deadlines
    .filter(({ status }) => status === 'open')
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
  if (!next) return []
  const [, month, day] = next.dueDate.split('-')
  return [{ label: `bis ${day}.${month}.`, tone: next.dueDate < todayIso() ? 'rose' : 'yellow' }]
}
