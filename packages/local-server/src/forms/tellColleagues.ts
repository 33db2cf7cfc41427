import {
  ACCIDENT_REPORT_FORM,
  CHILD_SICK_NOTE_FORM,
  MANDATE_INTAKE_FORM,
  SICK_NOTE_FORM,
  type FormValues,
} from '@vandrel/shared'
import { COUNTS_LATER } from '../absences/calendarItems'
import type { Session } from '../core/session'
import { isAdminRole } from '../core/tenants'
import type { StoredDocument } from '../documents/documents'
import { notify } from '../notifications/notifications'
import { colleaguesOf } from '../people/colleagues'
import { carersOf } from '../persons/carers'
import { failureIn } from './nextSteps'

/** The paper alone changes no child's days of absence; those that parents report by their link stand there at once. */
const ABSENT_LATER = 'Als Fehlzeit zählt es erst mit dem Eintrag in der Akte'

/** Nobody is asked to approve these, and yet the office has to hear of them, or those who look after a child. */
function newsIn(formTitle: string, values: FormValues): { body?: string; childGroup?: string } | null {
  const joined = (...keys: string[]) =>
    keys
      .map((key) => values[key])
      .filter(Boolean)
      .join(' · ')
  switch (formTitle) {
    case SICK_NOTE_FORM.title:
      return { body: COUNTS_LATER }
    case ACCIDENT_REPORT_FORM.title:
      return {}
    case MANDATE_INTAKE_FORM.title:
      return { body: joined('mandant', 'fristen') }
    case CHILD_SICK_NOTE_FORM.title:
      return { body: `${joined('gruppe')} · ${ABSENT_LATER}`, childGroup: joined('gruppe') }
  }
  const isUrgent = /^(?:notfall|dringend)/i.test(String(values.dringlichkeit ?? ''))
  const failure = failureIn(formTitle, values)
  if (!isUrgent && !failure) return null
  const what = joined(
    'dringlichkeit',
    'bereich',
    'auftrag',
    'project',
    'objekt',
    'anlage',
    'geraet',
    'schluessel',
  )
  return { body: [failure, what].filter(Boolean).join(' · ') }
}

/** Whoever may not see the paper doesn't see this either. Of a stranger's form its publisher hears anyway. */
export function tellColleagues(
  session: Session,
  document: StoredDocument,
  formTitle: string,
  values: FormValues,
) {
  const news = newsIn(formTitle, values)
  if (!news) return
  const from = document.source === 'webform' ? '(Web-Formular)' : `von ${session.account.name}`
  const office = colleaguesOf(session).filter(({ membership }) => isAdminRole(membership.role))
  const told =
    news.childGroup === undefined
      ? office.map(({ account }) => account.id)
      : carersOf(session, news.childGroup)
  for (const userId of told)
    if (userId !== session.account.id)
      notify(session, userId, {
        kind: 'info',
        title: `${document.title} ${from}`,
        body: news.body,
        href: `/dokument/${document.id}`,
      })
}
