import type { Subject } from '../core/subject'
import { bookRoutes } from './bookRoutes'
import { addDemoBooks } from './demoBooks'
import { prepareInquiry } from './inquiry'

export default {
  routes(api) {
    bookRoutes(api)
    api.get('/bau/tasks/:id/inquiry', (c) => c.json(prepareInquiry(c.var.session, c.req.param('id'))))
  },

  demoAfter: ['cases', 'documents', 'editor', 'forms'],
  addDemo: addDemoBooks,
} satisfies Subject
