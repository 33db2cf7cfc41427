import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

export interface SeenRequest {
  method: string
  /** Path and query. */
  url: string
  headers: IncomingMessage['headers']
  body: string
}

/** Answers one request; a returned value is sent as JSON with status 200. */
export type Answer = (request: SeenRequest, response: ServerResponse) => unknown

/** A real server for tests, on this machine only. It notes what it is asked. */
export async function startTestServer(answer: Answer) {
  const seen: SeenRequest[] = []
  const server = createServer(async (incoming, response) => {
    const chunks: Buffer[] = []
    for await (const chunk of incoming) chunks.push(chunk as Buffer)
    const { method = '', url = '', headers } = incoming
    const request = { method, url, headers, body: Buffer.concat(chunks).toString('latin1') }
    seen.push(request)
    const body = await answer(request, response)
    if (body !== undefined) response.end(JSON.stringify(body))
  })
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    seen,
    close: () => {
      server.closeAllConnections()
      return new Promise((closed) => server.close(closed))
    },
  }
}

/** Ends the answer with a status and, when given, an error body. */
export function refuse(response: ServerResponse, status: number, error?: object) {
  response.statusCode = status
  response.end(error && JSON.stringify({ error }))
}

/** A token that runs out after the given time. */
export function tokenFor(name: string, lifeMs: number) {
  const payload = { name, exp: (Date.now() + lifeMs) / 1000 }
  return `head.${Buffer.from(JSON.stringify(payload)).toString('base64url')}.signature`
}
