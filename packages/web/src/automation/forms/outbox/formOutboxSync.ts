import { noteNews } from '@/api/changes'
import { useFormsStore } from '@/stores/automation/forms'
import { useToast } from '@/stores/toasts'
import { getFormOutbox, isGivenUp, type FormFlushResult } from './formOutbox'
import { sendWaitingForm } from './handIn'

const formSentText = (count: number) =>
  count === 1
    ? 'Ein Formular von unterwegs ist jetzt eingereicht.'
    : `${count} Formulare von unterwegs sind jetzt eingereicht.`

const FORM_REFUSED = 'Ein Formular von unterwegs ließ sich nicht einreichen – sieh unter „Formulare“ nach.'

/** A form's own screen and the app itself both send what waits, and may both have it to tell. */
export function tellRefused() {
  const { toasts, error } = useToast()
  if (!toasts.some(({ text }) => text === FORM_REFUSED)) error(FORM_REFUSED)
}

/** Sends what waits, and tells what went out. */
export async function flushForms(): Promise<FormFlushResult> {
  const result = await getFormOutbox().flush(sendWaitingForm)
  if (result.sent > 0) {
    useToast().success(formSentText(result.sent))
    void useFormsStore().load(true) // one whose answer got lost was counted already
    noteNews() // the project's papers and measurements may be on the screen
  }
  return result
}

/** The same without being asked: it complains of a refused form only once. Tells whether the server failed at what still waits. */
export async function flushFormsUnasked(): Promise<boolean> {
  const refused = () => getFormOutbox().list().filter(isGivenUp).length
  const waiting = () =>
    getFormOutbox()
      .list()
      .filter((entry) => !isGivenUp(entry))
  const refusedBefore = refused()
  if (waiting().length > 0) await flushForms()
  if (refused() > refusedBefore) tellRefused()
  return waiting().some(({ attempts }) => attempts > 0)
}
