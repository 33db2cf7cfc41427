import { todayIso, type FormTemplate } from '@vandrel/shared'
import type { FormPrefill } from '@vandrel/shared/wire/forms'
import { cases } from '../cases/cases'
import type { Session } from '../core/session'

/** Days on which a form is usually filled in; a wish or a term is another day. */
const TODAY_KEYS = /^(datum|date|(entry|measure|reported|meeting|acceptance|submitted)_date)$/

/** What the server knows already of whoever fills a form in. */
export function prefillOf(
  session: Session,
  { fields }: FormTemplate,
  caseId: string | undefined,
): FormPrefill {
  const project = cases(session).get(caseId)?.name
  const author = fields.find(({ type }) => type === 'person')?.key
  const prefill: FormPrefill = { values: {}, sources: {} }
  for (const { key, type } of fields) {
    const [value, source] =
      key === author
        ? [session.account.name, 'Dein Name']
        : type === 'date' && TODAY_KEYS.test(key)
          ? [todayIso(), 'heute']
          : type === 'text' && /^proje[ck]t$/.test(key)
            ? [project, 'aus dem Projekt']
            : []
    if (!value || !source) continue
    prefill.values[key] = value
    prefill.sources[key] = source
  }
  return prefill
}
