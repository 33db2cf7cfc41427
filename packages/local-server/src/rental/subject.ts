import { requireAdmin, type OtherDemos, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { allocationRoutes } from './allocationRoutes'
import { landlordRoutes } from './landlordRoutes'
import { orderRoutes } from './orderRoutes'
import { readUnit, units } from './units'

export default {
  routes(api) {
    api.get('/hv/units', (c) => c.json({ items: units(c.var.session).list() }))
    api.post('/hv/units', requireAdmin, async (c) =>
      c.json(units(c.var.session).add(readUnit(await readInput(c))), 201),
    )
    api.put('/hv/units/:id', requireAdmin, async (c) => {
      const rows = units(c.var.session)
      const { id } = rows.require(c.req.param('id'))
      return c.json(rows.patch(id, readUnit(await readInput(c))))
    })
    api.delete('/hv/units/:id', requireAdmin, (c) => {
      const rows = units(c.var.session)
      rows.remove(rows.require(c.req.param('id')).id)
      return c.body(null, 204)
    })
    allocationRoutes(api)
    orderRoutes(api)
    landlordRoutes(api)
  },

  guestsMayWrite: ['/hv/umlage'],

  addDemoTo: { foundation: addDemoUnits },
} satisfies Subject

function addDemoUnits({ owner }: OtherDemos['foundation']) {
  const objekt = 'Lindenhof 3'
  for (const [einheit, mieter, flaeche, personen, mea] of [
    ['EG links', 'Sabine Kurz', 62.5, 2, 210],
    ['EG rechts', 'Mehmet Aksoy', 71, 3, 240],
    ['1. OG', 'Familie Hartung', 98.4, 4, 330],
    ['Dachgeschoss', null, 54, null, 220],
  ] as const) {
    const email = mieter && `${mieter.split(' ').at(-1)!.toLowerCase()}@post.example`
    units(owner).add({
      ...{ objekt, einheit, mieter, email, flaeche, personen, mea },
      einzug: mieter ? '2022-04-01' : null,
      auszug: null,
    })
  }
}
