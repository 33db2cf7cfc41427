import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { secureHeaders } from 'hono/secure-headers'
import { phoneRoutes, waitingBrowserRoutes } from './accounts/approvalRoutes'
import { securityRoutes, securitySettingsRoutes } from './accounts/securityRoutes'
import { refuseGuestWrites, requireSession, requireSetup, type SignedIn } from './accounts/session'
import { signInRoutes } from './accounts/signInRoutes'
import { createClientFiles } from './http/clientFiles'
import { errorBody, notFound, Refusal } from './http/refusal'
import type { Server } from './server'

/** The phone shell, the desktop app and a development server call from an origin of their own. */
const APP_ORIGINS = /^((capacitor|tauri|https?):\/\/(localhost|127\.0\.0\.1|tauri\.localhost)(:\d+)?)$/

export function createApp(server: Server) {
  const app = new Hono()

  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json(errorBody(error), error.status)
    console.error(error)
    const message = 'Auf dem Server ist etwas schiefgelaufen. Versuche es gleich noch einmal.'
    return c.json(errorBody({ code: 'internal', message, details: undefined }), 500)
  })

  app.use(
    secureHeaders({
      crossOriginResourcePolicy: false,
      crossOriginOpenerPolicy: 'same-origin-allow-popups',
      strictTransportSecurity: false,
      referrerPolicy: 'same-origin',
    }),
  )
  app.use('/api/*', cors({ origin: (origin) => (APP_ORIGINS.test(origin) ? origin : null), maxAge: 3600 }))

  app.get('/api/health', (c) =>
    c.json({
      version: '0.1.0',
      ai: {
        provider: 'none',
        configured: false,
        can: { chat: false, json: false, vision: false, embed: false, transcribe: false, ocr: false },
      },
    }),
  )
  app.route('/api/auth', signInRoutes(server))
  app.route('/api/auth', waitingBrowserRoutes(server))

  const api = new Hono<SignedIn>()
  api.use(requireSession(server), requireSetup(server), refuseGuestWrites)
  api.route('/auth', securityRoutes(server))
  api.route('/auth', phoneRoutes(server))
  api.route('/settings', securitySettingsRoutes(server))
  app.route('/api', api)
  app.all('/api/*', () => {
    throw notFound()
  })

  app.get('/push-config.json', (c) => c.json({ fcm: false }, 200, { 'Cache-Control': 'no-cache' }))
  app.get('*', createClientFiles(server.options.client))
  return app
}
