import type { MailOutbox } from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'
import { usablePage } from '../usableAnswer'

/** The mails that the server itself writes. */
export const mailOutboxApi = {
  list: (signal?: AbortSignal) =>
    apiRequest<MailOutbox>('GET', '/api/mail/outbox', { signal }).then(usablePage),
}
