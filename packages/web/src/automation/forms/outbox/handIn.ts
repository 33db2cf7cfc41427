import type { FormValues } from '@vandrel/shared'
import type { FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { isAbortError } from '@/api/errors'
import { sessionOwner } from '@/api/session'
import { useFormsStore } from '@/stores/automation/forms'
import { useOfflineStore } from '@/stores/offline'
import { getFormOutbox, isOfflineError, type FormOutboxEntry } from './formOutbox'

const NO_ROOM =
  'Auf dem Gerät ist zu wenig Platz (zu viele Fotos?). Reich das Formular ein, sobald Du Netz hast.'

export const sendWaitingForm = ({ id, formId, data, caseId }: FormOutboxEntry) =>
  useFormsStore().submit(formId, data, { caseId, clientId: id })

/**
 * Submits a filling, or keeps it on the device until there is a line: then the answer is null. Fails with the server's
 * refusal, or when the device has no room either.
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
  const owner = sessionOwner() // the session may end before the server answers

  function keep(): null {
    if (getFormOutbox().add({ ...owner, id: clientId, formId, formName, caseId, data })) return null
    throw new Error(NO_ROOM)
  }

  if (!useOfflineStore().online) return keep()
  try {
    return await useFormsStore().submit(formId, data, { caseId, clientId })
  } catch (error) {
    if (isOpen() && !isOfflineError(error) && !isAbortError(error)) throw error
    return keep()
  }
}
