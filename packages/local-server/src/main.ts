/*
 * Starts the local server from the command line and stays with it until a signal ends it. The time
 * zone is set first, then the flags are read and the port is checked, and only then does the
 * server start. On success it prints the address and, unless told to be quiet, the demo sign-ins;
 * on failure it prints the cause and exits with 1.
 */
import { resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { demoFirms, demoPassword, demoPeopleOf, startServer, type DemoFirm } from './index'
import { FolderInUse } from './storage/folderLock'
import { isStorageFull, STORAGE_FULL } from './storage/storageFull'

// "Heute" is a German day, wherever this machine's clock stands.
process.env.TZ ??= 'Europe/Berlin'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8787' },
    host: { type: 'string', default: '127.0.0.1' },
    data: { type: 'string', default: '.data/server' },
    client: { type: 'string', default: 'packages/web/dist' },
    fresh: { type: 'boolean', default: false },
    documents: { type: 'string', default: '0' },
    quiet: { type: 'boolean', default: false },
    // Printed instead of its own address: with hot reload, people open the client elsewhere.
    address: { type: 'string' },
  },
})

const port = Number(values.port)
// "abc" becomes NaN and 80.5 is no integer, so both are refused. 0 is allowed and lets the system
// pick a free port, which is why server.url is printed and not the flag.
if (!Number.isInteger(port) || port < 0 || port > 65_535) {
  console.error(`--port braucht eine Zahl bis 65535, nicht „${values.port}“.`)
  process.exit(1)
}

try {
  const server = await startServer({ ...values, port, extraDocuments: Number(values.documents) })
  console.log(`Vandrel: ${values.address ?? server.url}`)
  if (!values.quiet) printSignIns()
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // The first signal lets the server stop in order before the exit. As the handler runs once,
    // the same signal again ends the process at once.
    process.once(signal, () => void server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  console.error(sentenceFor(error))
  process.exit(1)
}

/** What the person who started it can do something about is said in a sentence; the rest is a fault of ours. */
function sentenceFor(error: unknown) {
  if (error instanceof FolderInUse) return error.message
  if (isStorageFull(error)) return STORAGE_FULL
  // An error that doesn't come from the system has neither field; both are then undefined and the
  // checks below fall through.
  const { code, path } = error as NodeJS.ErrnoException
  if (code === 'EADDRINUSE') return `Port ${port} ist schon belegt. Nimm mit --port einen anderen.`
  // System errors carry the full path, so the relative folder from the flag is resolved before the
  // two are compared.
  if (path?.startsWith(resolve(values.data))) {
    return `Der Datenordner ${values.data} lässt sich nicht benutzen: ${path} kann ich nicht öffnen oder beschreiben. Nimm mit --data einen anderen.`
  }
  // The error itself goes back, not its message, so the console shows the stack as well.
  return error
}

function printSignIns() {
  console.log(`
Demo-Zugänge (Passwort: ${demoPassword})`)
  for (const firm of Object.keys(demoFirms) as DemoFirm[]) {
    console.log(`
${demoFirms[firm].name}:`)
    for (const { login, startCode, name, title } of demoPeopleOf(firm)) {
      // Only people who have a start code get the addition about the first sign-in.
      const note = startCode ? `, beim ersten Mal mit dem Startcode ${startCode}` : ''
      console.log(`  ${login.padEnd(34)} ${name}, ${title}${note}`)
    }
  }
}
