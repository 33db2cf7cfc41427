import type { MailFolder } from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'

/** The mailbox of the connected Microsoft account. */
export const mailApi = {
  folders: (signal?: AbortSignal) => apiRequest<MailFolder[]>('GET', '/api/mail/folders', { signal }),
}
