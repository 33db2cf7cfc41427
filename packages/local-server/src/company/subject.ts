/*
 * Shows and changes the firm's own company data. A change is laid over a form built from the
 * stored company, validated as a whole, and turned by companyPatch into the difference that
 * changeCompany stores. The company is then read again, so the answer shows the stored state and
 * not the sent one.
 */
import { COMPANY_TEXT_FIELDS, companyPatch, companyToForm, validateCompany } from '@vandrel/shared'
import { requireAdmin, type Subject } from '../core/subject'
import { readInput, type Input } from '../http/input'
import { Refusal } from '../http/refusal'
import { changeCompany, companyOf } from './company'

export default {
  routes(api) {
    api.get('/settings/company', (c) => c.json(companyOf(c.var.session)))

    api.patch('/settings/company', requireAdmin, async (c) => {
      const { session } = c.var
      const present = companyOf(session)
      changeCompany(session, companyPatch(present, readForm(await readInput(c), companyToForm(present))))
      return c.json(companyOf(session))
    })
  },

  addDemo({ owner }) {
    changeCompany(owner, {
      street: 'Gerbergasse 7',
      zip: '74348',
      city: 'Lauffen am Neckar',
      phone: '07133 96840',
      managingDirector: owner.account.name,
      vatId: 'DE284716398',
      iban: 'DE02120300000000202051',
      state: 'BW',
    })
  },
} satisfies Subject

/** Only what is sent is judged: an older value that no longer holds must not block the rest. */
function readForm(input: Input, form: ReturnType<typeof companyToForm>) {
  // A field that is left out keeps its stored value, while one that is sent without text becomes
  // '' and so empties it.
  for (const field of [...COMPANY_TEXT_FIELDS, 'state'] as const) {
    if (input.has(field)) form[field] = input.optionalText(field) ?? ''
  }
  if (input.has('smallBusiness')) form.smallBusiness = input.flag('smallBusiness')
  // Just the first remaining error is reported, with its field as the path.
  const [wrong] = Object.entries(validateCompany(form)).filter(([field]) => input.has(field))
  if (wrong) {
    const [path, message] = wrong
    throw new Refusal(400, 'validation_error', message, [{ path, message }])
  }
  return form
}
