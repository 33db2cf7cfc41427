import type { MyPersonSettings, StandInEntry } from '@vandrel/shared/wire/people'
import { firmTable, type Firm } from '../core/session'
import { requireAdmin, type Api } from '../core/subject'
import { memberships } from '../core/tenants'
import { readInput } from '../http/input'
import { forbidden } from '../http/refusal'
import { colleagueId, findColleague } from './colleagues'

/** How colleagues reach each other; the id is the person's. */
type PersonSettings = MyPersonSettings & { id: string }

const personSettings = firmTable<PersonSettings>('personSettings')

const settingsOf = (firm: Firm, id: string): PersonSettings =>
  personSettings(firm).get(id) ?? { id, digestMail: false, standInId: null }

const describe = ({ digestMail, standInId }: PersonSettings): MyPersonSettings => ({ digestMail, standInId })

export function peopleRoutes(api: Api) {
  api.get('/people/me/settings', (c) => c.json(describe(settingsOf(c.var.session, c.var.session.account.id))))

  api.put('/people/me/settings', async (c) => {
    const { session } = c.var
    const input = await readInput(c)
    const settings = { ...settingsOf(session, session.account.id) }
    if (input.has('digestMail')) settings.digestMail = input.flag('digestMail')
    if (input.has('standInId')) {
      settings.standInId = colleagueId(session, input.optionalText('standInId'), 'standInId')
    }
    return c.json(describe(personSettings(session).put(settings)))
  })

  /** A stand-in counts while somebody is away, and this server keeps no absences. */
  api.get('/people/stand-ins', (c) => c.json({ items: [] satisfies StandInEntry[] }))

  api.put('/people/:id/stand-in', requireAdmin, async (c) => {
    const { session } = c.var
    const { account } = findColleague(session, c.req.param('id'))
    const standInId = colleagueId(session, (await readInput(c)).optionalText('standInId'), 'standInId')
    personSettings(session).put({ ...settingsOf(session, account.id), standInId })
    return c.body(null, 204)
  })

  api.put('/people/:id/access-until', requireAdmin, async (c) => {
    const { session } = c.var
    const { account, membership } = findColleague(session, c.req.param('id'))
    if (account.id === session.account.id || membership.role === 'owner') {
      throw forbidden('Dieser Zugang kann nicht befristet werden.')
    }
    memberships(session.server).patch(membership.id, { accessUntil: (await readInput(c)).date('until') })
    return c.body(null, 204)
  })
}
