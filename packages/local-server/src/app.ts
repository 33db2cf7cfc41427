import { Hono, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import { secureHeaders } from 'hono/secure-headers'
import { pendingSetup, readSession } from './accounts/tokens'
import type { Server } from './core/server'
import { noteServerError } from './core/serverErrors'
import type { SignedIn, Subject } from './core/subject'
import { MAX_FILE_BYTES } from './documents/fileTypes'
import { createClientFiles } from './http/clientFiles'
import { errorBody, forbidden, Refusal, sessionOver } from './http/refusal'
import { isStorageFull, STORAGE_FULL } from './storage/storageFull'

/** The phone shell, the desktop app and a development server call from an origin of their own. */
const APP_ORIGINS = /^((capacitor|tauri|https?):\/\/(localhost|127\.0\.0\.1|tauri\.localhost)(:\d+)?)$/

/** Room for the form around the largest file. */
const MAX_BODY_BYTES = MAX_FILE_BYTES + 2 ** 20

export function createApp(server: Server, subjects: readonly Subject[]) {
  const app = new Hono<SignedIn>()

  app.onError((error, c) => {
    if (error instanceof Refusal) return c.json(errorBody(error), error.status)
    if (isStorageFull(error)) {
      return c.json(errorBody({ code: 'storage_full', message: STORAGE_FULL, details: undefined }), 507)
    }
    console.error(error)
    noteServerError(server, error, `${c.req.method} ${c.req.path}`)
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
  app.use(
    '/api/*',
    bodyLimit({
      maxSize: MAX_BODY_BYTES,
      onError: () => {
        throw new Refusal(413, 'too_large', 'Die Datei ist zu groß (höchstens 50 MB).')
      },
    }),
  )

  const { open, signedIn } = collectRoutes(server, subjects)
  const guard = guardSession(server, subjects)
  for (const { method, path, handler } of open) app.on(method, `/api${path}`, handler)
  for (const { method, path, handler } of signedIn) app.on(method, `/api${path}`, guard, handler)
  // Not 404, which screens read as "not set up".
  app.all('/api/*', () => {
    throw new Refusal(501, 'no_route', 'Das kann der Server auf diesem Rechner noch nicht.')
  })

  app.get('/push-config.json', (c) => c.json({ fcm: false }, 200, { 'Cache-Control': 'no-cache' }))
  app.get('/status', (c) => c.text('Der Server läuft.'))
  // Without its service worker the installed app can't take shared files; it opens the screen for them.
  app.post('/erfassen', (c) => c.redirect('/erfassen', 303))
  // They belong to the public website and the Outlook add-in. The client's start page in their place would only lead
  // to the sign-in, or be saved as the add-in's file.
  for (const path of ['/willkommen', '/rechtliches/*', '/outlook/*']) {
    app.get(path, (c) => c.text('Diese Seite gibt es auf dem Server dieses Rechners nicht.', 404))
  }
  app.get('*', createClientFiles(server.options.client))
  return app
}

/** The routes of all subjects, in the order in which they are tried. */
export function collectRoutes(server: Server, subjects: readonly Subject[]) {
  const open = new Hono()
  const signedIn = new Hono<SignedIn>()
  for (const subject of subjects) {
    subject.openRoutes?.(open, server)
    subject.routes?.(signedIn, server)
  }
  const parameters = ({ path }: { path: string }) => path.split(':').length
  const inOrder = (routes: typeof open.routes) => routes.toSorted((a, b) => parameters(a) - parameters(b))
  return { open: inOrder(open.routes), signedIn: inOrder(signedIn.routes) }
}

/** Tests whether a path is one of these or lies below one; they may hold parameters. */
export function pathsAtOrBelow(paths: readonly string[]): RegExp {
  return new RegExp(`^/api(${paths.map((path) => path.replace(/:\w+/g, '[^/]+')).join('|')})(/|$)`)
}

/** What visitors of a read-only firm may send: questions, and their own talk with the assistant. */
const CHANGES_NOTHING = pathsAtOrBelow([
  '/ask',
  '/chat/runs',
  '/conversations',
  '/mentions/resolve',
  '/smart/preview',
  '/cards/custom/run',
  '/editor/table-xlsx',
])

function guardSession(server: Server, subjects: readonly Subject[]): MiddlewareHandler<SignedIn> {
  const openDuringSetup = pathsAtOrBelow(subjects.flatMap((subject) => subject.openDuringSetup ?? []))
  const guestsMayWrite = pathsAtOrBelow(subjects.flatMap((subject) => subject.guestsMayWrite ?? []))

  return async (c, next) => {
    if (c.var.session) return next() // a route with several handlers passes here before each
    const session = await readSession(server, c.req.header('Authorization'))
    if (!session) throw sessionOver()
    const { mustSetup2fa, mustPairDevice } = pendingSetup(session)
    if ((mustSetup2fa || mustPairDevice) && !openDuringSetup.test(c.req.path)) {
      throw new Refusal(403, 'setup_required', 'Bitte richte zuerst die sichere Anmeldung ein.')
    }
    const onlyReads = c.req.method === 'GET' || c.req.method === 'HEAD'
    if (session.tenant.readOnly && !onlyReads && !CHANGES_NOTHING.test(c.req.path)) {
      throw forbidden('Hier kannst Du alles ansehen, aber nichts ändern.')
    }
    if (session.role === 'guest' && !onlyReads && !guestsMayWrite.test(c.req.path)) {
      throw forbidden('Als Gast kannst Du hier nur lesen.')
    }
    c.set('session', session)
    await next()
  }
}
