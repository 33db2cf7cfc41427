import { createServer, connect, type AddressInfo, type Socket } from 'node:net'

/** `cut` breaks the connection, `unavailable` answers in place of the server that it can't be reached. */
export type Fault = 'cut' | 'unavailable' | null

/** Asked for every piece of data on its way, before that is passed on. */
export type FaultOf = (direction: 'up' | 'down', bytes: number) => Fault

const UNAVAILABLE = 'HTTP/1.1 503 Service Unavailable\r\nContent-Length: 0\r\nConnection: close\r\n\r\n'

/** A bad line to a server: passes everything on until a fault comes. */
export async function startCuttingProxy(target: string, faultOf: FaultOf) {
  const { hostname, port } = new URL(target)
  const open = new Set<Socket>()

  const proxy = createServer((client) => {
    const server = connect(Number(port), hostname)
    const cut = () => [client, server].forEach((socket) => socket.destroy())
    const passOn = (direction: 'up' | 'down', from: Socket, to: Socket) => {
      open.add(from)
      from.on('data', (bytes) => {
        const fault = faultOf(direction, bytes.length)
        if (fault === 'unavailable' && direction === 'down') {
          client.end(UNAVAILABLE)
          server.destroy()
        } else if (fault) cut()
        else if (!to.write(bytes)) {
          from.pause()
          to.once('drain', () => from.resume())
        }
      })
      from.on('end', () => to.end())
      from.on('error', cut)
      from.on('close', () => open.delete(from))
    }
    passOn('up', client, server)
    passOn('down', server, client)
  })
  await new Promise<void>((listening) => proxy.listen(0, '127.0.0.1', listening))

  return {
    url: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    stop: () =>
      new Promise<void>((stopped) => {
        proxy.close(() => stopped())
        open.forEach((socket) => socket.destroy())
      }),
  }
}
