/*
 * Hands out a link to the income tax questionnaire for one client. The office keeps the
 * questionnaire as an ordinary form, which is created on the first request and found again by its
 * name afterwards. The link ties that form to the client's case.
 */
import { makeFormField, type FormTemplate } from '@vandrel/shared'
import type { QuestionnaireLink, TaxClient } from '@vandrel/shared/wire/taxClients'
import { newlyKept } from '../core/collection'
import type { Session } from '../core/session'
import { forms } from '../forms/forms'
import { linkForCase } from '../forms/publicForms'

const INCOME_TAX_QUESTIONS: FormTemplate = {
  title: 'Fragebogen Einkommensteuer',
  description: 'Was sich im letzten Jahr geändert hat. Belege kannst Du danach über den Beleg-Link schicken.',
  fields: [
    makeFormField('name', 'Name', 'text', { required: true }),
    makeFormField('steuer_id', 'Steuer-ID', 'text'),
    makeFormField('familie', 'Heirat, Trennung oder Kinder im letzten Jahr', 'textarea'),
    makeFormField('arbeitsweg', 'Arbeitsweg in Kilometern und Arbeitstage', 'text'),
    makeFormField('homeoffice', 'Tage im Homeoffice', 'number'),
    makeFormField('spenden', 'Spenden und Mitgliedsbeiträge', 'textarea'),
    makeFormField('handwerker', 'Handwerker und Haushaltshilfen', 'textarea'),
    makeFormField('sonstiges', 'Was wir sonst wissen sollten', 'textarea'),
  ],
  submitLabel: 'Fragebogen senden',
  approval: null,
  fileTo: { docType: 'formular' },
}

/** A link to the office's questions; the answers go into the client's file. */
export function questionnaireLink(session: Session, { caseId }: TaxClient): QuestionnaireLink {
  const { title: name, description } = INCOME_TAX_QUESTIONS
  // Only an active form with this very name is reused. If there is none, because it was renamed or
  // is no longer active, the next request adds a new one from the template.
  const form =
    forms(session).find((one) => one.name === name && one.status === 'active') ??
    forms(session).add({ ...newlyKept(), name, description, schema: INCOME_TAX_QUESTIONS, status: 'active' })
  // The fields come from the form that was found, not from the template, so they match what the
  // link opens.
  return { link: linkForCase(session, form.id, caseId), fields: form.schema.fields }
}
