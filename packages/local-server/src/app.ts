import { Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import { secureHeaders } from 'hono/secure-headers'
import { phoneRoutes, waitingBrowserRoutes } from './accounts/approvalRoutes'
import { securityRoutes, securitySettingsRoutes } from './accounts/securityRoutes'
import { refuseGuestWrites, requireSession, requireSetup, type SignedIn } from './accounts/session'
import { signInRoutes } from './accounts/signInRoutes'
import { collectionRoutes } from './collections/collectionRoutes'
import { documentRoutes, factRoutes, fileLinkRoutes } from './documents/documentRoutes'
import { MAX_FILE_BYTES } from './documents/fileTypes'
import { uploadRoutes } from './documents/uploadRoutes'
import { ablageRoutes, documentFilingRoutes } from './filing/filingRoutes'
import { folderRoutes } from './filing/folderRoutes'
import { zoneRoutes } from './filing/zoneRoutes'
import { createClientFiles } from './http/clientFiles'
import { errorBody, notFound, Refusal } from './http/refusal'
import { notificationRoutes } from './notifications/notificationRoutes'
import { pushRoutes } from './notifications/pushRoutes'
import { caseRoutes, partyRoutes } from './office/caseRoutes'
import { deadlineRoutes } from './office/deadlineRoutes'
import { documentApprovalRoutes } from './office/requestApproval'
import { taskRoutes } from './office/taskRoutes'
import { todayRoutes } from './office/todayRoutes'
import { companyRoutes } from './office/companyRoutes'
import { packRoutes } from './office/packRoutes'
import { adminRoutes, peopleOf } from './people/adminRoutes'
import { peopleRoutes } from './people/peopleRoutes'
import { profileRoutes, teamAvatarRoutes } from './people/profileRoutes'
import { signUpRoutes } from './people/signUpRoutes'
import { spaceRoutes, switchRoutes } from './people/spaceRoutes'
import { searchRoutes } from './search/searchRoutes'
import type { Server } from './server'

/** The phone shell, the desktop app and a development server call from an origin of their own. */
const APP_ORIGINS = /^((capacitor|tauri|https?):\/\/(localhost|127\.0\.0\.1|tauri\.localhost)(:\d+)?)$/

/** Room for the form around the largest file. */
const MAX_BODY_BYTES = MAX_FILE_BYTES + 2 ** 20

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
  app.use(
    '/api/*',
    bodyLimit({
      maxSize: MAX_BODY_BYTES,
      onError: () => {
        throw new Refusal(413, 'too_large', 'Die Datei ist zu groß (höchstens 50 MB).')
      },
    }),
  )

  app.route('/api', openRoutes(server))
  app.route('/api', signedInRoutes(server))
  app.all('/api/*', () => {
    throw notFound()
  })

  app.get('/push-config.json', (c) => c.json({ fcm: false }, 200, { 'Cache-Control': 'no-cache' }))
  // Without its service worker the installed app can't take shared files; it opens the screen for them.
  app.post('/erfassen', (c) => c.redirect('/erfassen', 303))
  app.get('*', createClientFiles(server.options.client))
  return app
}

/** What answers without a session. */
function openRoutes(server: Server) {
  const api = new Hono()
  api.get('/health', (c) =>
    c.json({
      version: '0.1.0',
      ai: {
        provider: 'none',
        configured: false,
        can: { chat: false, json: false, vision: false, embed: false, transcribe: false, ocr: false },
      },
    }),
  )
  api.get('/auth/microsoft/available', (c) => c.json({ available: false }))
  api.route('/auth', signInRoutes(server))
  api.route('/auth', signUpRoutes(server))
  api.route('/auth', waitingBrowserRoutes(server))
  api.route('/documents', fileLinkRoutes(server))
  return api
}

const NEEDS_AI = [
  '/ask',
  '/editor/assist',
  '/transcribe',
  '/forms/generate',
  '/forms/from-document',
  '/workflows/generate',
]

function signedInRoutes(server: Server) {
  const api = new Hono<SignedIn>()
  api.use(requireSession(server), requireSetup(server), refuseGuestWrites)

  api.route('/auth', securityRoutes(server))
  api.route('/auth', phoneRoutes(server))
  api.route('/auth', switchRoutes(server))
  api.route('/settings', securitySettingsRoutes(server))
  api.route('/settings/company', companyRoutes(server))
  api.route('/profile', profileRoutes(server))
  api.route('/team', teamAvatarRoutes(server))
  api.route('/spaces', spaceRoutes(server))
  api.route('/people', peopleRoutes(server))
  api.route('/admin', adminRoutes(server))
  api.route('/notifications', notificationRoutes(server))
  api.route('/push', pushRoutes(server))

  api.route('/documents', documentFilingRoutes(server))
  api.route('/documents', documentApprovalRoutes(server))
  api.route('/documents', documentRoutes(server))
  api.route('/uploads', uploadRoutes(server))
  api.route('/facts', factRoutes(server))
  api.route('/search', searchRoutes(server))
  api.route('/folders', folderRoutes(server))
  api.route('/dropzones', zoneRoutes(server))
  api.route('/ablage', ablageRoutes())
  api.route('/packs', packRoutes(server))

  api.route('/today', todayRoutes(server))
  api.route('/tasks', taskRoutes(server))
  api.route('/deadlines', deadlineRoutes(server))
  api.route('/cases', caseRoutes(server))
  api.route('/parties', partyRoutes(server))

  api.get('/actions', (c) => c.json({ items: [] }))
  api.get('/actions/library', (c) => c.json({ items: [] }))
  api.get('/calendar', (c) => {
    const { from = '', to = '' } = c.req.query()
    return c.json({ from, to, items: [], sources: [] })
  })
  api.get('/forms/people', (c) => {
    const people = peopleOf(server, c.var.session.tenant.id)
    return c.json(
      people.map(({ account, membership }) => ({
        id: account.id,
        name: account.name,
        role: membership.role,
      })),
    )
  })
  api.get('/documents/:id/reviews', (c) => c.json({ items: [] }))
  api.get('/auth/microsoft/link', (c) => c.json({ configured: false, linked: null }))
  for (const path of NEEDS_AI) {
    api.post(path, () => {
      throw new Refusal(
        501,
        'no_ai',
        'Dafür braucht der Server eine KI. Auf diesem Rechner ist keine eingerichtet.',
      )
    })
  }
  api.route('/groups', collectionRoutes(server, 'group', { wrapped: true, adminWrites: true }))
  api.route('/conversations', collectionRoutes(server, 'conversation'))
  api.route('/pendros', collectionRoutes(server, 'pendro'))
  api.route('/forms', collectionRoutes(server, 'form', { defaults: { status: 'active' } }))
  api.route('/editor-docs', collectionRoutes(server, 'editorDoc', { defaults: { version: 0 } }))
  api.route('/workflows', collectionRoutes(server, 'workflow', { defaults: { enabled: false } }))
  return api
}
