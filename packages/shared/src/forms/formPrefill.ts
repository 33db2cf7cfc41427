import { todayIso } from '../calendar/dates'
import type { FormPrefill } from '../wire/forms'
import type { FormLevel } from './formValues'

/** Days on which a form is usually filled in; a wish or a term is another day. */
const TODAY_KEYS = /^(datum|date|(entry|measure|reported|meeting|acceptance|submitted)_date)$/

/** What is known of a filling before anybody has entered anything. */
export function prefillForm(
  { fields }: FormLevel,
  { name, project }: { name?: string; project?: string | null },
): FormPrefill {
  const author = fields.find(({ type }) => type === 'person')?.key
  const prefill: FormPrefill = { values: {}, sources: {} }
  for (const { key, type } of fields) {
    const [value, source] =
      key === author
        ? [name, 'Dein Name']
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
