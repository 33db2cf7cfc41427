import { createServer, type RequestListener, type Server as HttpServer } from 'node:http'
import { resolve } from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { createApp } from './app'
import { seedDemoFirm } from './demo/demoFirm'
import { emptyDataFolder, openServer, type Server } from './server'

export { totpCode } from './accounts/totp'
export { demoPassword, demoPeople, demoPersonList } from './demo/demoPeople'

export interface StartOptions {
  port?: number
  host?: string
  data?: string
  client?: string
  /** Begins with an empty data folder. */
  fresh?: boolean
  tokenLifetimeS?: number
  readingDelayMs?: number
}

export interface RunningServer {
  url: string
  stop(): Promise<void>
}

export async function startServer({
  port = 0,
  host = '127.0.0.1',
  data = '.data/server',
  client = 'packages/web/dist',
  fresh = false,
  tokenLifetimeS = 7 * 24 * 3600,
  readingDelayMs = 700,
}: StartOptions = {}): Promise<RunningServer> {
  // The port comes first: a second start by mistake must not touch the data of the running one.
  let open!: (listener: RequestListener) => void
  const listener = new Promise<RequestListener>((resolve) => (open = resolve))
  const http = createServer((request, response) => void listener.then((answer) => answer(request, response)))
  await listen(http, port, host)
  let server: Server
  try {
    const folder = resolve(data)
    if (fresh) emptyDataFolder(folder)
    server = openServer({ data: folder, client: resolve(client), tokenLifetimeS, readingDelayMs })
    await seedDemoFirm(server)
    open(getRequestListener(createApp(server).fetch))
  } catch (error) {
    http.close()
    http.closeAllConnections()
    throw error
  }

  const address = http.address()
  const openPort = typeof address === 'object' && address ? address.port : port
  return {
    url: `http://${host.includes(':') ? `[${host}]` : host}:${openPort}`,
    stop: () =>
      new Promise((done) => {
        server.reader.close()
        http.close(() => done())
        http.closeAllConnections()
      }),
  }
}

function listen(http: HttpServer, port: number, host: string): Promise<void> {
  return new Promise((done, failed) => {
    http.once('error', failed)
    http.listen(port, host, () => {
      http.off('error', failed)
      done()
    })
  })
}
