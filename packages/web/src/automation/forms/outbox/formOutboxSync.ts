import { watch } from 'vue'
import { noteNews } from '@/api/changes'
import { onSessionEnd } from '@/api/session'
import { router } from '@/router/router'
import { useFormsStore } from '@/stores/automation/forms'
import { useToast } from '@/stores/toasts'
import { getFormOutbox, isGivenUp, type FormFlushResult } from './formOutbox'
import { sendWaitingForm } from './handIn'

function formSentText(count: number, projectless: number) {
  const place =
    projectless > 0 ? `, ${projectless < count ? `${projectless} davon ` : ''}in keinem Projekt` : ''
  return count === 1
    ? `Ein Formular von unterwegs ist jetzt eingereicht${place}.`
    : `${count} Formulare von unterwegs sind jetzt eingereicht${place}.`
}

const FORM_REFUSED = 'Ein Formular von unterwegs ließ sich nicht einreichen – sieh unter „Formulare“ nach.'

const countRefused = () => getFormOutbox().list().filter(isGivenUp).length
let toldOf = 0
onSessionEnd(() => (toldOf = 0))

/**
 * A form's own screen and the app itself both send what waits, and may both have it to tell. What is new stays until it
 * is seen: whoever handed it in relies on it, and may be anywhere by now.
 */
export function tellRefused() {
  const isInSight = () => router.currentRoute.value.name === 'formulare'
  const isNews = countRefused() > toldOf && !isInSight()
  toldOf = countRefused()
  const { toasts, error, dismiss } = useToast()
  if (toasts.some(({ text }) => text === FORM_REFUSED)) return
  const action = { label: 'Ansehen', onClick: () => router.push({ name: 'formulare' }) }
  const told = error(FORM_REFUSED, isNews ? { duration: 0, action } : undefined)
  watch(isInSight, () => dismiss(told), { once: true })
}

/** Sends what waits, and tells what went out. */
export async function flushForms(): Promise<FormFlushResult> {
  let projectless = 0
  const result = await getFormOutbox().flush(async (entry) => {
    if ((await sendWaitingForm(entry)).isProjectless) projectless++
  })
  if (result.sent > 0) {
    useToast().success(formSentText(result.sent, projectless))
    void useFormsStore().load(true) // one whose answer got lost was counted already
    noteNews() // the project's papers and measurements may be on the screen
  }
  return result
}

/**
 * The same without being asked: it complains of a refused form once, and again after a restart. Tells whether the server
 * failed at what still waits.
 */
export async function flushFormsUnasked(): Promise<boolean> {
  const waiting = () =>
    getFormOutbox()
      .list()
      .filter((entry) => !isGivenUp(entry))
  toldOf = Math.min(toldOf, countRefused()) // one may have been put right
  if (waiting().length > 0) await flushForms()
  if (countRefused() > toldOf) tellRefused()
  return waiting().some(({ attempts }) => attempts > 0)
}
