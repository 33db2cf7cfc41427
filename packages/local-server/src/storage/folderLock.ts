import { once } from 'node:events'
import { readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'

const HOST = '127.0.0.1'
/** A server that is busy may take its time to answer. */
const PATIENCE_MS = 5000

export class FolderInUse extends Error {
  constructor(folder: string) {
    super(`Mit dem Datenordner ${folder} arbeitet schon ein anderer Server. Beende ihn zuerst.`)
  }
}

/**
 * Holds a folder for one server, until the function that this gives is called. The lock names a port that answers with
 * the folder: after a crash nobody answers there, so the lock gives way, and so does one that was copied along. It also
 * names the process: another program may have got the port since, and say nothing.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const path = realpathSync(folder)
  const file = join(path, 'server.lock')
  if (await isHeld(file, path)) throw new FolderInUse(folder)
  const holder = createServer((socket) => socket.on('error', () => socket.destroy()).end(path))
  await once(holder.listen(0, HOST), 'listening')
  try {
    rmSync(file, { force: true })
    writeFileSync(file, `${(holder.address() as AddressInfo).port} ${process.pid}`, { flag: 'wx' })
  } catch (error) {
    holder.close()
    throw error
  }
  return () => {
    rmSync(file, { force: true })
    holder.close()
  }
}

async function isHeld(file: string, path: string): Promise<boolean> {
  let holder = process.pid // one that can't be read counts as held
  try {
    const [port, pid = holder] = readFileSync(file, 'utf8').split(' ').map(Number)
    holder = pid
    const socket = connect(port!, HOST)
    socket.setTimeout(PATIENCE_MS, () =>
      socket.destroy(new Error('The lock is held, but its server is busy.')),
    )
    return (await text(socket)) === path
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException
    return !['ENOENT', 'ECONNREFUSED', 'ERR_SOCKET_BAD_PORT'].includes(code) && isRunning(holder)
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0) // only asks
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH'
  }
}
