/*
 * Starts the local server and gives back its URL and the means to stop it. The port is opened
 * first, and requests that come early wait on a promise until the data folder is locked, the demo
 * firms are seeded and the app is built. One abort signal tells running work to end, both on a
 * failed start and on stopping. The folder stays locked until the HTTP server has closed.
 */
import { setMaxListeners } from 'node:events'
import { mkdirSync } from 'node:fs'
import { createServer, type RequestListener, type Server as HttpServer } from 'node:http'
import { resolve } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { createApp } from './app'
import { holdAnswers } from './conversations/runs'
import { emptyDataFolder, openServer, type Server } from './core/server'
import { loadSubjects } from './core/subject'
import { seedDemoFirms } from './demo/seedDemoFirms'
import { acceptSockets } from './http/sockets'
import { lockFolder } from './storage/folderLock'

export { totpCode } from './accounts/totp'
export { demoFirms, demoPassword, demoPeople, demoPeopleOf } from './accounts/demoPeople'
export type { DemoFirm } from './accounts/demoPeople'

export interface StartOptions {
  port?: number
  host?: string
  data?: string
  client?: string
  /** Begins with an empty data folder. */
  fresh?: boolean
  /** The demo workshop gets this many documents more, to measure with. */
  extraDocuments?: number
  /**
   * In seconds; the default of 7 * 24 * 3600 is 604,800, one week.
   */
  tokenLifetimeS?: number
  readingDelayMs?: number
  wordDelayMs?: number
}

export interface RunningServer {
  url: string
  /** For tests: answers pause after their first words, until the function that this gives is called. */
  holdAnswers(): () => void
  stop(): Promise<void>
}

export async function startServer({
  port = 0,
  host = '127.0.0.1',
  data = '.data/server',
  client = 'packages/web/dist',
  fresh = false,
  extraDocuments = 0,
  tokenLifetimeS = 7 * 24 * 3600,
  readingDelayMs = 700,
  wordDelayMs = 30,
}: StartOptions = {}): Promise<RunningServer> {
  // Assigned at once, since a promise runs its function synchronously; the exclamation mark tells
  // the compiler so.
  let open!: (listener: RequestListener) => void
  const listener = new Promise<RequestListener>((resolve) => (open = resolve))
  const http = createServer((request, response) => void listener.then((answer) => answer(request, response)))
  // A port that is taken fails here, before the data folder is touched.
  await listen(http, port, host)
  const stopping = new AbortController()
  setMaxListeners(0, stopping.signal) // each paper that is being read waits for it
  let server: Server
  // Does nothing until the lock is held, so the catch block can call it after any failure.
  let unlock = () => {}
  try {
    const folder = resolve(data)
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    unlock = await lockFolder(folder)
    // Must come after the lock, or it could empty a folder that another server is using.
    if (fresh) emptyDataFolder(folder)
    const options = { data: folder, client: resolve(client), tokenLifetimeS, readingDelayMs, wordDelayMs }
    server = openServer(options, stopping.signal)
    const subjects = await loadSubjects()
    await seedDemoFirms(server, subjects, extraDocuments)
    for (const subject of subjects.values()) subject.resume?.(server)
    acceptSockets(http, server, [...subjects.values()])
    // Lets the waiting requests through, now that everything they need is there.
    open(getRequestListener(createApp(server, [...subjects.values()]).fetch))
  } catch (error) {
    stopping.abort()
    http.close()
    http.closeAllConnections()
    unlock()
    throw error
  }

  const address = http.address()
  // With port 0 the system picks a free one, so the real number is read back.
  const openPort = typeof address === 'object' && address ? address.port : port
  return {
    url: `http://${host.includes(':') ? `[${host}]` : host}:${openPort}`,
    holdAnswers: () => holdAnswers(server),
    stop: () =>
      new Promise((done) => {
        stopping.abort()
        http.close(() => {
          unlock()
          done()
        })
        // Without this, the callback of close would wait for connections that clients keep open.
        http.closeAllConnections()
      }),
  }
}

function listen(http: HttpServer, port: number, host: string): Promise<void> {
  return new Promise((done, failed) => {
    http.once('error', failed)
    http.listen(port, host, () => {
      // Once listening, a later error must not go to this settled promise and vanish.
      http.off('error', failed)
      done()
    })
  })
}
