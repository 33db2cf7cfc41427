import { noteServerError } from './serverErrors'
import type { Server } from './server'

/** Does work that no request waits for. Its failure is printed and noted, and doesn't end the server. */
export async function inBackground(server: Server, name: string, work: () => unknown) {
  try {
    await work()
  } catch (error) {
    if (server.stopped.aborted) return
    console.error(`${name}:`, error)
    if (error instanceof Error) noteServerError(server, error, name)
  }
}
