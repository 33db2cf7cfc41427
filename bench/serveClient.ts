import { startServer } from '@vandrel/local-server'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The built client on a local server of its own, with data that goes when it stops. */
export async function serveClient({ extraDocuments = 0 } = {}): Promise<{
  url: string
  stop: () => Promise<void>
}> {
  const data = await mkdtemp(join(tmpdir(), 'vandrel-'))
  const server = await startServer({ data, port: 0, extraDocuments })
  return {
    url: server.url,
    async stop() {
      await server.stop()
      await rm(data, { recursive: true, force: true })
    },
  }
}
