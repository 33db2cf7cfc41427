import { randomUUID } from 'node:crypto'
import { docTypeById, docTypeLabel, requiredFieldKeys } from '@vandrel/shared'
import type { Deadline, Fact, FilingSummary, StoredDocument } from '../documents/document'
import { factFrom, summarizeFacts } from '../documents/facts'
import { closeReview } from '../documents/findDocuments'
import { historyEntry } from '../documents/history'
import { partyFor } from '../documents/partyFor'
import { chooseFolder } from '../filing/chooseFolder'
import { foldersOf } from '../filing/folders'
import { notify } from '../notifications/notifications'
import type { Server } from '../server'
import { classifyText } from './classify'
import { findFacts } from './findFacts'
import type { ReadText } from './textLines'

const TEXT_MAX = 200_000

export function markUnreadable(server: Server, id: string) {
  const document = server.records.get('documents', id)
  if (document?.status !== 'processing') return
  server.records.patch('documents', id, {
    status: 'error',
    errorMessage: 'Die Datei ist beschädigt oder geschützt und lässt sich nicht lesen.',
    folderId: document.folderId ?? inboxId(server, document.tenantId),
    history: [...document.history, historyEntry('document.failed', 'Konnte nicht gelesen werden')],
  })
}

/** Lays what was read over the document as it is now; what a person corrected meanwhile stays. */
export function applyReading(server: Server, id: string, { lines, pages }: ReadText) {
  const { records } = server
  const document = records.get('documents', id)
  if (document?.status !== 'processing') return
  const firm = records.get('tenants', document.tenantId)
  const text = lines.map((line) => line.text).join('\n')
  const guess =
    document.typeConfidence === 1 // somebody said so
      ? { docType: document.docType, confidence: 1 }
      : classifyText(text.split('\n'), document.fileName)

  const corrected = document.facts.filter(({ source }) => source === 'user')
  const found = findFacts(guess.docType, lines, firm?.name).map(factFrom)
  const facts = [...corrected, ...found.filter(({ key }) => !corrected.some((fact) => fact.key === key))]
  const { sender, ...summary } = summarizeFacts(facts)
  const missing = missingFields(guess.docType, facts)
  const status = guess.docType === 'sonstiges' || missing.length > 0 ? 'needs_review' : 'filed'

  records.together(() => {
    const zone = document.zoneId ? records.get('zones', document.zoneId) : undefined
    const { folder, rule } = chooseFolder(
      { docType: guess.docType, sender, amountGross: summary.amountGross, text, caseId: document.caseId },
      foldersOf(server, document.tenantId),
      zone,
    )
    const place: FilingSummary['folder'] = document.folderId
      ? { id: document.folderId, by: 'kept', reason: '' }
      : folder
    const changes: Partial<StoredDocument> = {
      ...summary,
      docType: guess.docType,
      typeConfidence: guess.confidence,
      title: titleFor(document, guess.docType, sender, facts),
      status,
      errorMessage: null,
      pages,
      facts,
      senderId: sender ? partyFor(server, document.tenantId, sender).id : null,
      folderId: place?.id ?? null,
      tags: [...new Set([...document.tags, ...(rule?.then.tags ?? [])])],
      fieldValues: { ...zone?.presets, ...rule?.then.fields, ...document.fieldValues },
      dataClass: guess.docType === 'lohnabrechnung' ? 'personnel' : document.dataClass,
      filing: summaryFor(guess.docType, facts, missing, place),
      history: [
        ...document.history,
        historyEntry('document.read', `Gelesen als ${docTypeLabel(guess.docType)}`),
        ...(status === 'filed' ? [historyEntry('document.filed', 'Abgelegt')] : []),
      ],
    }
    records.put('texts', { id, text: text.slice(0, TEXT_MAX) })
    const after = records.patch('documents', id, changes)!
    addDeadlines(server, after)
    if (status === 'needs_review') askForReview(server, after, lines.length > 0, missing)
    else closeReview(server, id)
  })
  if (status === 'needs_review') tellUploader(server, records.get('documents', id)!)
}

function missingFields(docType: string, facts: Fact[]) {
  const required = requiredFieldKeys(docType).filter((key) => !facts.some((fact) => fact.key === key))
  const { fields } = docTypeById(docType)
  return required.map((key) => ({ label: fields.find((field) => field.key === key)!.label }))
}

function titleFor(document: StoredDocument, docType: string, sender: string | null, facts: Fact[]): string {
  if (!sender) return document.title
  const number = facts.find(({ key }) => /^(invoice|offer|delivery_note)_number$/.test(key))?.valueText
  return `${sender} ${number ?? docTypeLabel(docType)}`.slice(0, 200)
}

function summaryFor(
  docType: string,
  facts: Fact[],
  missing: FilingSummary['missing'],
  folder: FilingSummary['folder'],
): FilingSummary {
  const type = docTypeLabel(docType)
  const read = facts.length > 0 ? `Ich habe ${facts.length} Werte gelesen` : 'Ich konnte keine Werte lesen'
  return {
    text:
      docType === 'sonstiges'
        ? `${read}. Was für ein Dokument ist das?`
        : `${read} und es als ${type} erkannt.`,
    at: new Date().toISOString(),
    folder,
    fields: facts.map(({ key, label, valueText, page }) => ({ key, label, text: valueText, page })),
    missing,
  }
}

const DEADLINE_FACTS: Record<string, [kind: string, title: string]> = {
  due_date: ['payment', 'Bezahlen'],
  payment_due: ['payment', 'Bezahlen'],
  skonto_date: ['skonto', 'Skonto nutzen'],
  objection_deadline: ['objection', 'Einspruch einlegen'],
  cancellation_deadline: ['cancellation', 'Kündigen'],
  reply_by: ['reminder', 'Antworten'],
  fix_by: ['custom', 'Mangel beseitigen'],
}

function addDeadlines({ records }: Server, document: StoredDocument) {
  const present = records.list('deadlines', ({ documentId }) => documentId === document.id)
  for (const { key, valueDate } of document.facts) {
    const [kind, title] = DEADLINE_FACTS[key] ?? []
    if (!kind || !valueDate || present.some((deadline) => deadline.kind === kind)) continue
    const deadline: Deadline = {
      id: randomUUID(),
      tenantId: document.tenantId,
      documentId: document.id,
      caseId: document.caseId,
      ownerId: null,
      title: `${title}: ${document.title}`,
      kind,
      dueDate: valueDate,
      status: 'open',
      amount: document.amountGross,
      note: null,
    }
    records.put('deadlines', deadline)
  }
}

function askForReview(
  { records }: Server,
  document: StoredDocument,
  hasText: boolean,
  missing: FilingSummary['missing'],
) {
  const open = records.find(
    'tasks',
    ({ documentId, kind, status }) => documentId === document.id && kind === 'review' && status === 'open',
  )
  if (open) return
  const detail = !hasText
    ? 'Ich kann hier keinen Text lesen. Bitte sieh kurz nach.'
    : missing.length > 0
      ? `Es fehlt: ${missing.map(({ label }) => label).join(', ')}`
      : 'Was für ein Dokument ist das?'
  records.put('tasks', {
    id: randomUUID(),
    tenantId: document.tenantId,
    assigneeId: null,
    documentId: document.id,
    kind: 'review',
    title: `${document.title} prüfen`,
    detail,
    status: 'open',
    dueDate: null,
    snoozedUntil: null,
    createdAt: new Date().toISOString(),
  })
}

function tellUploader(server: Server, document: StoredDocument) {
  notify(server, {
    tenantId: document.tenantId,
    userId: document.createdBy,
    kind: 'review',
    title: 'Bitte kurz prüfen',
    body: document.title,
    href: `/dokument/${document.id}`,
  })
}

const inboxId = (server: Server, tenantId: string) =>
  foldersOf(server, tenantId).find(({ isInbox }) => isInbox)?.id ?? null
