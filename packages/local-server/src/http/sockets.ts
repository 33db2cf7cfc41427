import type { Server as HttpServer } from 'node:http'
import { WebSocketServer, type WebSocket } from 'ws'
import type { Server } from '../core/server'
import type { Subject } from '../core/subject'

const MAX_FRAME_BYTES = 64 * 1024

/** Hands the WebSockets that clients open to the subjects that take them, and ends all when the server stops. */
export function acceptSockets(http: HttpServer, server: Server, subjects: readonly Subject[]) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES })
  const takers = new Map<string, (server: Server, socket: WebSocket) => void>()
  for (const { socket } of subjects) if (socket) takers.set(socket.path, socket.open)

  http.on('upgrade', (request, connection, head) => {
    const open = takers.get(request.url?.split('?')[0] ?? '')
    if (!open) return connection.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n')
    sockets.handleUpgrade(request, connection, head, (socket) => {
      socket.on('error', () => socket.terminate()) // a broken or oversized frame
      open(server, socket)
    })
  })
  server.stopped.addEventListener('abort', () => {
    for (const socket of sockets.clients) socket.terminate()
  })
}
