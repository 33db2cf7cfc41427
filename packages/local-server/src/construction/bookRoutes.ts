/*
 * Registers the routes of all the books on one api. Most books bring a route function of their
 * own; the list of subcontractors and the payment check are added directly. The check finds the
 * document through the caller's session before it is judged.
 */
import type { Api } from '../core/subject'
import { findDocument } from '../documents/documents'
import { defectRoutes } from './defectRoutes'
import { deviceRoutes } from './devices'
import { measurementRoutes } from './measurementRoutes'
import { noticeRoutes } from './notices'
import { securityRoutes } from './securities'
import { checkPayment, subcontractorsOf } from './subcontractors'

/** The books of a building site: defects, letters, securities, measurement, subcontractors and devices. */
export function bookRoutes(api: Api) {
  defectRoutes(api)
  noticeRoutes(api)
  securityRoutes(api)
  measurementRoutes(api)
  deviceRoutes(api)

  api.get('/bau/subcontractors', (c) => c.json({ items: subcontractorsOf(c.var.session) }))
  api.get('/bau/payment-check/:id', (c) =>
    c.json(checkPayment(c.var.session, findDocument(c.var.session, c.req.param('id')))),
  )
}
