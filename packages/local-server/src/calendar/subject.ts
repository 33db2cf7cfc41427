import type { Subject } from '../core/subject'

export default {
  routes(api) {
    api.get('/calendar', (c) => {
      const { from = '', to = '' } = c.req.query()
      return c.json({ from, to, items: [], sources: [] })
    })
  },
} satisfies Subject
