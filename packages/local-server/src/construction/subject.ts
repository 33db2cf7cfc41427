/*
 * Registers the construction routes and adds the demo diary and books; satisfies checks the object
 * against Subject while keeping its own, more exact type.
 */
import type { Subject } from '../core/subject'
import { bookRoutes } from './bookRoutes'
import { addDemoBooks } from './demoBooks'
import { addDemoDiary } from './demoDiary'
import { prepareInquiry } from './inquiry'
import { siteRoutes } from './siteRoutes'

export default {
  routes(api) {
    siteRoutes(api)
    bookRoutes(api)
    api.get('/bau/tasks/:id/inquiry', (c) => c.json(prepareInquiry(c.var.session, c.req.param('id'))))
  },

  demoAfter: ['cases', 'documents', 'editor', 'forms'],
  addDemo(demo) {
    addDemoDiary(demo.owner)
    addDemoBooks(demo)
  },
} satisfies Subject
