/*
 * Gathers the account routes into one subject: `openRoutes` for the ways in, `routes` for what
 * concerns somebody already signed in. Paths for Microsoft sign-in, mail confirmation and adding
 * samples are registered although this server doesn't offer them. The two that ask for the
 * Microsoft state get a fixed negative answer, and the others are refused with a message that says
 * why.
 */
import type { MicrosoftLinkState } from '@vandrel/shared/wire/microsoft'
import { requireAdmin, type Subject } from '../core/subject'
import { notHere } from '../http/refusal'
import { phoneRoutes, waitingBrowserRoutes } from './approvalRoutes'
import { removeSampleWork } from './sampleWork'
import { securityRoutes, securitySettingsRoutes } from './securityRoutes'
import { signInRoutes } from './signInRoutes'
import { signUpRoutes } from './signUpRoutes'

/**
 * Returns `never`, as it can only throw, and so it can be passed directly as a handler for any of
 * the routes.
 */
function noMicrosoft(): never {
  throw notHere('Dieser Server ist nicht mit Microsoft verbunden.')
}

function noConfirmation(): never {
  throw notHere('Dieser Server verschickt keine Mails und lässt keine Adressen bestätigen.')
}

function noSamples(): never {
  throw notHere('Beispiele legt dieser Server nur beim Registrieren an.')
}

export default {
  guestsMayWrite: ['/auth'],
  openDuringSetup: ['/auth'],

  openRoutes(api, server) {
    signInRoutes(api, server)
    signUpRoutes(api, server)
    waitingBrowserRoutes(api, server)
    api.get('/auth/microsoft/available', (c) => c.json({ available: false }))
    api.post('/auth/microsoft/start', noMicrosoft)
    api.post('/auth/microsoft/poll', noMicrosoft)
  },

  routes(api, server) {
    securityRoutes(api, server)
    securitySettingsRoutes(api, server)
    phoneRoutes(api, server)
    api.get('/auth/microsoft/link', (c) =>
      c.json({ configured: false, linked: null } satisfies MicrosoftLinkState),
    )
    api.post('/auth/microsoft/link/start', noMicrosoft)
    api.post('/auth/microsoft/link/poll', noMicrosoft)
    api.delete('/auth/microsoft/link', noMicrosoft)
    api.get('/auth/confirm/status', noConfirmation)
    api.post('/auth/confirm/resend', noConfirmation)
    api.post('/sample-data', noSamples)
    // `requireAdmin` runs ahead of the handler. Samples can be removed at any time but are added
    // only during sign-up.
    api.post('/sample-data/remove', requireAdmin, (c) => {
      removeSampleWork(c.var.session)
      return c.json({ ok: true })
    })
  },
} satisfies Subject
