import { requireAdmin, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { changeCompany, COMPANY_TEXTS, companyOf } from './company'

export default {
  routes(api) {
    api.get('/settings/company', (c) => c.json(companyOf(c.var.session)))

    api.patch('/settings/company', requireAdmin, async (c) => {
      const input = await readInput(c)
      const texts = COMPANY_TEXTS.filter((key) => input.has(key))
      changeCompany(c.var.session, {
        ...Object.fromEntries(texts.map((key) => [key, input.optionalText(key, { max: 120 })])),
        ...(input.has('smallBusiness') && { smallBusiness: input.flag('smallBusiness') }),
      })
      return c.json(companyOf(c.var.session))
    })
  },

  addDemo({ owner }) {
    changeCompany(owner, {
      street: 'Gerbergasse 7',
      zip: '74348',
      city: 'Lauffen am Neckar',
      phone: '07133 96840',
      managingDirector: owner.account.name,
      vatId: 'DE284716395',
      iban: 'DE02120300000000202051',
      state: 'BW',
    })
  },
} satisfies Subject
