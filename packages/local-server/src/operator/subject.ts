/*
 * Hooks up the operator's pages: the imprint goes among the open routes, while storage, operation
 * and handbook are each guarded by developersOnly.
 */
import type { Subject } from '../core/subject'
import { developersOnly } from './developersOnly'
import { handbook } from './handbook'
import { operatorRoutes, publishedImprint } from './operatorRoutes'
import { storageRoutes } from './storageRoutes'

export default {
  openRoutes(api, server) {
    api.get('/impressum', (c) => c.html(publishedImprint(server)))
  },

  routes(api, server) {
    storageRoutes(api, server)
    operatorRoutes(api, server)
    api.get('/dev/handbuch', developersOnly, (c) => c.json(handbook()))
  },
} satisfies Subject
