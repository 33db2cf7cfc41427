import type { MicrosoftLinkState } from '@vandrel/shared/wire/microsoft'
import type { Subject } from '../core/subject'
import { phoneRoutes, waitingBrowserRoutes } from './approvalRoutes'
import { securityRoutes, securitySettingsRoutes } from './securityRoutes'
import { signInRoutes } from './signInRoutes'
import { signUpRoutes } from './signUpRoutes'

export default {
  guestsMayWrite: ['/auth'],
  openDuringSetup: ['/auth'],

  openRoutes(api, server) {
    signInRoutes(api, server)
    signUpRoutes(api, server)
    waitingBrowserRoutes(api, server)
    api.get('/auth/microsoft/available', (c) => c.json({ available: false }))
  },

  routes(api, server) {
    securityRoutes(api, server)
    securitySettingsRoutes(api, server)
    phoneRoutes(api, server)
    api.get('/auth/microsoft/link', (c) =>
      c.json({ configured: false, linked: null } satisfies MicrosoftLinkState),
    )
  },
} satisfies Subject
