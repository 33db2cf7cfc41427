import type { MailFolder } from '@vandrel/shared/wire/mail'
import { apiRequest } from '../client'
import { usableList } from '../usableAnswer'

/** The mailbox of the connected Microsoft account. */
export const mailApi = {
  folders: (signal?: AbortSignal) =>
    apiRequest<MailFolder[]>('GET', '/api/mail/folders', { signal }).then(usableList),
}
