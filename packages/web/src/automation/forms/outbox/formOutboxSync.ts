import { useFormsStore } from '@/stores/automation/forms'
import { useToast } from '@/stores/toasts'
import { getFormOutbox, isGivenUp, type FormFlushResult } from './formOutbox'
import { sendWaitingForm } from './handIn'

const formSentText = (count: number) =>
  count === 1
    ? 'Ein Formular von unterwegs ist jetzt eingereicht.'
    : `${count} Formulare von unterwegs sind jetzt eingereicht.`

/** Sends what waits, and tells what went out. */
export async function flushForms(): Promise<FormFlushResult> {
  const result = await getFormOutbox().flush(sendWaitingForm)
  if (result.sent > 0) {
    useToast().success(formSentText(result.sent))
    void useFormsStore().load(true) // one whose answer got lost was counted already
  }
  return result
}

/** The same without being asked. Tells whether the server failed at what still waits. */
export async function flushFormsUnasked(): Promise<boolean> {
  const waiting = () =>
    getFormOutbox()
      .list()
      .filter((entry) => !isGivenUp(entry))
  if (waiting().length > 0) await flushForms()
  return waiting().some(({ attempts }) => attempts > 0)
}
