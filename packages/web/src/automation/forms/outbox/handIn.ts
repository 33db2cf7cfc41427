import type { FormValues } from '@vandrel/shared'
import type { FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { sessionOwner } from '@/api/session'
import { useFormsStore } from '@/stores/forms'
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
    makeRoom,
  }: {
    clientId: string
    caseId?: string | null
    /** Removes from the device what the outbox would then keep. */
    makeRoom?: () => void
  },
): Promise<FormSubmissionAnswer | null> {
  const owner = sessionOwner() // the session may end before the server answers

  function keep(): null {
    const entry = { ...owner, id: clientId, formId, formName, caseId, data }
    if (getFormOutbox().add(entry)) return null
    makeRoom?.()
    if (getFormOutbox().add(entry)) return null
    throw new Error(NO_ROOM)
  }

  if (!useOfflineStore().online) return keep()
  try {
    return await useFormsStore().submit(formId, data, { caseId, clientId })
  } catch (error) {
    if (!isOfflineError(error)) throw error
    return keep()
  }
}
