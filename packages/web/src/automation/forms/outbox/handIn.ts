import { fieldText, isProjectField, isRecord, type FormValues } from '@vandrel/shared'
import type { FormRecord, FormSubmissionAnswer } from '@vandrel/shared/wire/forms'
import { api } from '@/api/tables/api'
import { ownedStorage } from '@/offline/ownedStorage'
import { useFormsStore } from '@/stores/automation/forms'
import { useOfflineStore } from '@/stores/offline'
import { tellIfProjectless } from '@/stores/uploads/projectless'
import { refuseGoneFields } from '../goneFields'
import { forgetUnfinished } from '../unfinished'
import { getFormOutbox, isGivenUp, type FormOutboxEntry } from './formOutbox'

const NO_ROOM =
  'Auf dem Gerät ist zu wenig Platz (zu viele Fotos?). Reich das Formular ein, sobald Du Netz hast.'

const MOST_CARDS_KEPT = 200

export interface HandedIn {
  formId: string
  /** `null` while it waits on the device. */
  answer: (Pick<FormSubmissionAnswer, 'task'> & { document: { id: string } }) | null
}

/** The stored conversation doesn't tell that a card's form was handed in, so the device keeps what came of it. */
const handedInCards = ownedStorage('vandrel.handedInFormCards', (stored) =>
  isRecord(stored) ? (stored as Record<string, HandedIn>) : null,
)

export function handedInOn(cardId: string): HandedIn | undefined {
  const waiting = getFormOutbox()
    .list()
    .find((entry) => entry.cardId === cardId && !isGivenUp(entry))
  return waiting ? { formId: waiting.formId, answer: null } : handedInCards.read()?.[cardId]
}

/** Tells also whether the form names a project that there isn't: the office wouldn't come upon it. */
export async function sendWaitingForm({
  id,
  formId,
  data,
  caseId,
  cardId,
}: Pick<FormOutboxEntry, 'id' | 'formId' | 'data' | 'caseId' | 'cardId'>): Promise<
  FormSubmissionAnswer & { isProjectless: boolean }
> {
  const { schema } = await api.forms.get(formId)
  refuseGoneFields(schema, data)
  const answer = await useFormsStore().submit(formId, data, { caseId, clientId: id })
  tellIfProjectless(caseId, answer)
  if (cardId) {
    const { document, task } = answer
    const others = Object.entries(handedInCards.read() ?? {}).filter(([card]) => card !== cardId)
    const newest: HandedIn = { formId, answer: { document: { id: document.id }, task } }
    handedInCards.write(Object.fromEntries([...others, [cardId, newest]].slice(-MOST_CARDS_KEPT)))
  }
  const namesProject = schema.fields.some((field) => isProjectField(field) && fieldText(data[field.key]))
  return { ...answer, isProjectless: namesProject && !answer.document.case }
}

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
    cardId,
    isOpen,
  }: {
    clientId: string
    caseId?: string | null
    cardId?: string
    /** Once its screen was left, nobody can try again: what the server refuses then waits in the list of forms. */
    isOpen: () => boolean
  },
): Promise<FormSubmissionAnswer | null> {
  const outbox = getFormOutbox()
  // First onto the device: the page may be gone before the server answers.
  const filling = { id: clientId, formId, formName, caseId, cardId, data }
  const isKept = outbox.add(filling)
  if (isKept) forgetUnfinished({ formId, caseId }, clientId) // else it would be offered again, and handed in twice
  const send = () => sendWaitingForm(filling)
  const answer = useOfflineStore().online ? await outbox.sendNow(clientId, send, isOpen) : null
  if (!answer && !isKept) throw new Error(NO_ROOM)
  return answer
}
