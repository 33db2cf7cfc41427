/*
 * Fills in a form in advance from the account's name and, where the session finds the case, the
 * case's name.
 */
import { prefillForm, type FormTemplate } from '@vandrel/shared'
import type { FormPrefill } from '@vandrel/shared/wire/forms'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'

export const prefillOf = (session: Session, form: FormTemplate, caseId: string | undefined): FormPrefill =>
  prefillForm(form, { name: session.account.name, project: cases(session).get(caseId)?.name })
