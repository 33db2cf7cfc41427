/*
 * Drafts a mail from a task's question, addressed to the sender of the task's document and with
 * that document attached. It only returns the draft together with its source; nothing is sent or
 * stored here.
 */
import type { SupplierInquiry } from '@vandrel/shared/wire/tasks'
import type { Session } from '../core/session'
import { findDocument, senderOf } from '../documents/documents'
import { notFound } from '../http/refusal'
import { knownKeysOf, supplierOf } from '../lookups/lookups'
import { tasksFor } from '../tasks/tasks'

/** The task's question as a mail to the sender of its document. */
export function prepareInquiry(session: Session, taskId: string): SupplierInquiry {
  const task = tasksFor(session).find(({ id }) => id === taskId)
  // Both are needed: the question becomes the body, and the document gives recipient, subject and
  // attachment.
  if (!task?.question || !task.documentId) throw notFound('Zu dieser Aufgabe gibt es keine Rückfrage.')

  const document = findDocument(session, task.documentId)
  const sender = senderOf(session, document)
  const supplier = supplierOf(session, sender)
  // The first known address is taken. Without a supplier or an address it stays empty, and
  // missingEmail tells the caller so instead of an error.
  const [to = ''] = supplier ? knownKeysOf(supplier, 'email') : []
  const closing = `Mit freundlichen Grüßen\n${session.account.name}\n${session.tenant.name}`
  return {
    draft: {
      to,
      subject: `Rückfrage zu ${document.title}`,
      body: ['Guten Tag,', task.question, closing].join('\n\n'),
      attachmentDocumentIds: [document.id],
    },
    supplier: sender,
    missingEmail: !to,
    sources: [{ documentId: document.id, title: document.title }],
  }
}
