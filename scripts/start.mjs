// Starts Vandrel on this machine: the client and a local server with a demo firm, at one address.
//   npm start        builds the client and serves it
//   npm run dev      the same with hot reload
import { spawn } from 'node:child_process'
import { installPackages, root, run } from './install.mjs'

const isDev = process.argv.includes('--dev')
const options = process.argv.slice(2).filter((argument) => argument !== '--dev')
const port = options[options.indexOf('--port') + 1]
const env = {
  ...process.env,
  VANDREL_DESIGN_PAGE: '1',
  ...(options.includes('--port') ? { VANDREL_API: `http://127.0.0.1:${port}` } : {}),
}
const HOT_PORT = '5173'

installPackages()
if (!isDev) run('npm', ['run', 'build', '--silent'], { env })

const hotAddress = isDev ? ['--address', `http://localhost:${HOT_PORT}`] : []
const started = [start(['--import', 'tsx', 'packages/local-server/src/main.ts', ...hotAddress, ...options])]
if (isDev) {
  const quiet = ['--strictPort', '--logLevel', 'warn']
  started.push(start(['node_modules/vite/bin/vite.js', 'packages/web', '--port', HOT_PORT, ...quiet]))
}

/** Node itself: a signal to `npx` wouldn't reach what it has started. */
function start(args) {
  const child = spawn(process.execPath, args, { cwd: root, stdio: 'inherit', env })
  child.on('exit', (code) => stop(code ?? 0))
  return child
}

function stop(code) {
  for (const child of started) child.kill()
  process.exit(code)
}

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0))
