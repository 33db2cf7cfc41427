import type { FormValues } from '@vandrel/shared'
import type { FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { useFormsStore } from '@/stores/automation/forms'
import { useOfflineStore } from '@/stores/offline'
import { forgetUnfinished } from '../unfinished'
import { getFormOutbox, type FormOutboxEntry } from './formOutbox'

const NO_ROOM =
  'Auf dem Gerät ist zu wenig Platz (zu viele Fotos?). Reich das Formular ein, sobald Du Netz hast.'

export const sendWaitingForm = ({ id, formId, data, caseId }: FormOutboxEntry) =>
  useFormsStore().submit(formId, data, { caseId, clientId: id })

/**
 * Submits a filling. Without a line it waits on the device, and the answer is null. Fails with the server's refusal, or
 * when the device has no room either.
 */
export async function handIn(
  { id: formId, name: formName }: Pick<FormRecord, 'id' | 'name'>,
  data: FormValues,
  {
    clientId,
    caseId = null,
    isOpen,
  }: {
    clientId: string
    caseId?: string | null
    /** Once its screen was left, nobody can try again: what the server refuses then waits in the list of forms. */
    isOpen: () => boolean
  },
): Promise<FormSubmissionAnswer | null> {
  const outbox = getFormOutbox()
  // First onto the device: the page may be gone before the server answers.
  const isKept = outbox.add({ id: clientId, formId, formName, caseId, data })
  if (isKept) forgetUnfinished({ formId, caseId }, clientId) // else it would be offered again, and handed in twice
  const send = () => useFormsStore().submit(formId, data, { caseId, clientId })
  const answer = useOfflineStore().online ? await outbox.sendNow(clientId, send, isOpen) : null
  if (!answer && !isKept) throw new Error(NO_ROOM)
  return answer
}
