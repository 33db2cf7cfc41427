/*
 * Registers the people routes in three groups, opens /people/me to guests' writes and during
 * setup, and hands tellOfEndingAccess to everyMinute when the server resumes.
 */
import { everyMinute } from '../core/everyMinute'
import type { Subject } from '../core/subject'
import { tellOfEndingAccess } from './accessEnds'
import { adminRoutes } from './adminRoutes'
import { memberRoutes } from './memberRoutes'
import { peopleRoutes } from './peopleRoutes'

export default {
  guestsMayWrite: ['/people/me'],
  openDuringSetup: ['/people/me'],

  routes(api, server) {
    peopleRoutes(api)
    adminRoutes(api, server)
    memberRoutes(api)
  },

  resume: (server) => everyMinute(server, tellOfEndingAccess),
} satisfies Subject
