/*
 * Answers a visit with a session for a new guest; the demo's code is imported within the request,
 * so starting the server doesn't load it.
 */
import { startSession } from '../accounts/tokens'
import { loadSubjects, type Subject } from '../core/subject'

export default {
  openRoutes(api, server) {
    api.post('/demo/start', async (c) => {
      const subjects = await loadSubjects()
      const { visitPublicDemo } = await import('./publicDemo')
      const { account, tenant } = visitPublicDemo(server, subjects)
      return c.json(await startSession(server, account, tenant.id))
    })
  },
} satisfies Subject
