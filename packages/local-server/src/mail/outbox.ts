import type { MailOutboxItem } from '@vandrel/shared/wire/mail'
import { everybody, firmTable, type Firm } from '../core/session'

const outbox = firmTable<MailOutboxItem>('mailOutbox', { visibleTo: everybody })

/** This server has no mail transport: what it would send is kept, for the administrators to see. */
export const keepMail = (firm: Firm, mail: Pick<MailOutboxItem, 'kind' | 'to' | 'subject'>) =>
  outbox(firm).add({ ...mail, status: 'kept', createdAt: new Date().toISOString() })

/** Newest first. */
export const keptMails = (firm: Firm) => outbox(firm).list().reverse()
