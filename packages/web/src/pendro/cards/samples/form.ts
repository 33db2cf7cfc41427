/*
 * Shows a form card that loads its form by id and can send it in, as a member, as a guest, while
 * waiting and after a failure. The form record and the draft are exported too, because the samples
 * for form drafts build on them.
 */
import { DAYWORK_REPORT_FORM, VACATION_REQUEST_FORM } from '@vandrel/shared'
import type { FormCardData, FormDraftCardData } from '@vandrel/shared/wire/cards'
import type { FormRecord } from '@vandrel/shared/wire/forms'
import { NO_ANSWER, SERVER_TROUBLE, type CardSamples } from '../sampleKit'
import { invoices } from './papers'

export const leave: FormRecord = {
  id: 'urlaub',
  name: VACATION_REQUEST_FORM.title,
  description: '',
  schema: VACATION_REQUEST_FORM,
  status: 'active',
  submissions: 2,
  createdAt: '2026-01-05T08:00:00.000Z',
}

/**
 * Prefilled values are keyed by field, and a period is an object with both ends rather than a
 * text.
 */
const card: FormCardData = {
  id: 'urlaub',
  kind: 'form',
  formId: leave.id,
  prefill: {
    mitarbeiter: 'Jonas Brand',
    zeitraum: { from: '2026-08-03', to: '2026-08-14' },
    fremd: 'gehört nicht dazu',
    vertretung: '',
  },
}
/**
 * Sending the form in answers with a document and a task; the first shared invoice serves as that
 * document.
 */
const answers = {
  'GET /api/forms/urlaub': leave,
  'POST /api/forms/urlaub/submissions': { document: invoices[0], task: { title: 'Urlaubsantrag von Jonas' } },
}

/**
 * The guest card changes its own id but not `formId`, so the same answers still fit.
 */
export const samples = {
  saved: { card, answers },
  asGuest: { card: { ...card, id: 'gast' }, host: { canWrite: false }, answers },
  loading: { card: { ...card, formId: 'slow' }, answers: { 'GET /api/forms/slow': NO_ANSWER } },
  failed: { card: { ...card, formId: 'trouble' }, answers: { 'GET /api/forms/trouble': SERVER_TROUBLE } },
} satisfies CardSamples<FormCardData>

/**
 * The spread copies the shared schema before setting the approval, so the shared form itself stays
 * unchanged.
 */
export const draft: FormDraftCardData = {
  id: 'regie',
  kind: 'form_draft',
  explanation: 'Damit hältst Du Stundenlohnarbeiten gleich auf der Baustelle fest, mit Unterschrift.',
  schema: { ...DAYWORK_REPORT_FORM, approval: { role: 'manager', label: 'Bauleitung' } },
}
