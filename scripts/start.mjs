// Starts Vandrel on this machine: the client and a local server with a demo firm, at one address.
//   npm start        builds the client and serves it
//   npm run dev      the same with hot reload
import { spawn } from 'node:child_process'
import { installPackages, root, run } from './install.mjs'

const isDev = process.argv.includes('--dev')
const options = process.argv.slice(2).filter((argument) => argument !== '--dev')
const env = { ...process.env, VANDREL_DESIGN_PAGE: '1' }

installPackages()
if (!isDev) run('npm', ['run', 'build', '--silent'], { env })

const started = [start('npx', ['tsx', 'packages/local-server/src/main.ts', ...options])]
if (isDev) started.push(start('npx', ['vite', 'packages/web', '--port', '5173']))

function start(command, args) {
  const child = spawn(command, args, { cwd: root, stdio: 'inherit', env })
  child.on('exit', (code) => stop(code ?? 0))
  return child
}

function stop(code) {
  for (const child of started) child.kill()
  process.exit(code)
}

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0))
