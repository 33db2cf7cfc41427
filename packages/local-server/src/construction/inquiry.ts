import type { SupplierInquiry } from '@vandrel/shared/wire/tasks'
import type { Session } from '../core/session'
import { findDocument, senderOf } from '../documents/documents'
import { notFound } from '../http/refusal'
import { tasksFor } from '../tasks/tasks'

/** The task's question as a mail to the sender of its document. This server keeps no addresses of suppliers. */
export function prepareInquiry(session: Session, taskId: string): SupplierInquiry {
  const task = tasksFor(session).find(({ id }) => id === taskId)
  if (!task?.question || !task.documentId) throw notFound('Zu dieser Aufgabe gibt es keine Rückfrage.')

  const document = findDocument(session, task.documentId)
  const closing = `Mit freundlichen Grüßen\n${session.account.name}\n${session.tenant.name}`
  return {
    draft: {
      to: '',
      subject: `Rückfrage zu ${document.title}`,
      body: ['Guten Tag,', task.question, closing].join('\n\n'),
      attachmentDocumentIds: [document.id],
    },
    supplier: senderOf(session, document),
    missingEmail: true,
    sources: [{ documentId: document.id, title: document.title }],
  }
}
