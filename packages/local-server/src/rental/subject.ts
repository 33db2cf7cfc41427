/*
 * Joins the rental subject to the server: the routes for the list of flats are written out here,
 * and those for allocation, orders, landlords and statements are added by their own modules.
 * Guests can't read the list, and changing it takes an administrator. The subject also names where
 * guests may write, and asks for its demo data to come after documents and folders.
 */
import { refuseGuests, requireAdmin, type Subject } from '../core/subject'
import { readInput } from '../http/input'
import { Refusal } from '../http/refusal'
import { allocationRoutes } from './allocationRoutes'
import { changeUnit } from './changeUnit'
import { isFree } from './contracts'
import { addDemoContracts } from './demoContracts'
import { addDemoHouse } from './demoHouse'
import { landlordRoutes } from './landlordRoutes'
import { orderRoutes } from './orderRoutes'
import { statementRoutes } from './statementRoutes'
import { readUnit, units } from './units'

export default {
  routes(api) {
    api.get('/hv/units', refuseGuests('Mieter'), (c) => c.json({ items: units(c.var.session).list() }))
    api.post('/hv/units', requireAdmin, async (c) =>
      c.json(units(c.var.session).add(readUnit(await readInput(c))), 201),
    )
    api.put('/hv/units/:id', requireAdmin, async (c) => {
      // A number left out of the request arrives as null and not as "unchanged", so the client has
      // to send the whole flat.
      const details = readUnit(await readInput(c))
      const before = units(c.var.session).require(c.req.param('id'))
      return c.json(changeUnit(c.var.session, before, details))
    })
    api.delete('/hv/units/:id', requireAdmin, (c) => {
      const rows = units(c.var.session)
      const { id } = rows.require(c.req.param('id'))
      // Asked before the removal: a flat that still has a contract is refused with 409 and stays
      // on the list.
      if (!isFree(c.var.session, id))
        throw new Refusal(409, 'rented', 'Zu dieser Wohnung gehört noch ein Mietvertrag. Beende ihn zuerst.')
      rows.remove(id)
      return c.body(null, 204)
    })
    allocationRoutes(api)
    orderRoutes(api)
    landlordRoutes(api)
    statementRoutes(api)
  },

  guestsMayWrite: ['/hv/umlage'],

  demoAfter: ['documents', 'folders'],
  addDemoTo: {
    // The house is awaited, so it is complete by the time the contracts are added.
    async foundation(demo) {
      await addDemoHouse(demo)
      addDemoContracts(demo.owner)
    },
  },
} satisfies Subject
