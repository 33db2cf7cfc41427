/*
 * Puts the absence routes together behind two guards and hands them over as one subject with its
 * demo data. Guests and personal spaces are turned away before a handler runs.
 */
import type { MiddlewareHandler } from 'hono'
import { refuseGuests, type Api, type SignedIn, type Subject } from '../core/subject'
import { Input } from '../http/input'
import { notFound, Refusal } from '../http/refusal'
import { absencesBetween, describeAbsence, knownAbsences, NO_SUCH_ABSENCE } from './absences'
import { addDemoAbsences } from './demoAbsences'
import { leaveRoutes } from './leaveRoutes'
import { readStretch } from './requests'
import { settingsRoutes } from './settingsRoutes'
import { sickRoutes } from './sickRoutes'
import { absentToday, teamRange } from './team'

const refuseAtHome: MiddlewareHandler<SignedIn> = async (c, next) => {
  if (c.var.session.tenant.kind === 'personal')
    throw new Refusal(400, 'personal_space', 'In Deinem privaten Bereich gibt es keine Abwesenheiten.')
  await next()
}

function readingRoutes(api: Api) {
  api.get('/absences', (c) => {
    // Dates are compared as text, and '9999' sorts after a day such as 2026-12-27, so leaving out
    // the end sets no upper limit.
    const { from = '', to = '9999' } = c.req.query()
    return c.json({ items: absencesBetween(c.var.session, from, to) })
  })

  api.get('/absences/team', (c) => {
    const { start, end } = readStretch(new Input(c.req.query()), 'from', 'to')
    return c.json(teamRange(c.var.session, start, end))
  })

  api.get('/absences/today', (c) => c.json({ items: absentToday(c.var.session) }))

  // Hono tries routes in the order of registration. The fixed paths above must stay first, or
  // "team" and "today" would be taken for ids.
  api.get('/absences/:id', (c) => {
    const absence = knownAbsences(c.var.session).find(({ id }) => id === c.req.param('id'))
    if (!absence) throw notFound(NO_SUCH_ABSENCE)
    return c.json(describeAbsence(c.var.session, absence))
  })
}

export default {
  routes(api) {
    // Must stay ahead of the routes: in Hono, middleware doesn't run for handlers that were
    // registered before it.
    api.use('/absences/*', refuseGuests('Abwesenheiten'), refuseAtHome)
    readingRoutes(api)
    leaveRoutes(api)
    sickRoutes(api)
    settingsRoutes(api)
  },

  demoAfter: ['tasks'], // what somebody had to do before they went on leave stays with them
  addDemo: addDemoAbsences,
} satisfies Subject
