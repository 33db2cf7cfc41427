import { todayIso } from '../calendar/dates'
import type { FormPrefill } from '../wire/forms'
import type { FormLevel } from './formValues'

/** Days on which a form is usually filled in; a wish or a term is another day. */
const TODAY_KEYS = /^(datum|date|(entry|measure|reported|meeting|acceptance|submitted)_date)$/
const SINCE = /^seit/i

/** What asks for whoever fills in the form. Other people are the injured one, or a stand-in. */
const AUTHOR =
  /^((dein )?name|(mitarbeiter|antragsteller|besteller|monteur|fahrer|prüfer)(.?in)?|pflegekraft|.* von)$/i

/** What is known of a filling before anybody has entered anything. */
export function prefillForm(
  { fields }: FormLevel,
  { name, project }: { name?: string; project?: string | null },
): FormPrefill {
  const author = fields.find(({ type, label }) => type === 'person' && AUTHOR.test(label.trim()))?.key
  const prefill: FormPrefill = { values: {}, sources: {} }
  for (const { key, label, type } of fields) {
    const [value, source] =
      key === author
        ? [name, 'Dein Name']
        : type === 'date' && TODAY_KEYS.test(key) && !SINCE.test(label)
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
