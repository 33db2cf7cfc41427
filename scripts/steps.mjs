import { spawn } from 'node:child_process'
import { root } from './install.mjs'

function runStep(title, [command, ...args], env) {
  const begin = Date.now()
  return new Promise((done, failed) => {
    const child = spawn(command, args, { cwd: root, env: { ...process.env, ...env } })
    const output = []
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (chunk) => output.push(chunk))
    child.on('error', failed)
    child.on('close', (status) => {
      console.log(
        `── ${title}: ${status === 0 ? 'ok' : 'FAILED'}, ${((Date.now() - begin) / 1000).toFixed(1)} s`,
      )
      process.stdout.write(Buffer.concat(output))
      done(status === 0)
    })
  })
}

/** Runs commands, given by their titles, at once; each prints when it has ended. A failure ends this process. */
export async function runSideBySide(steps, env = {}) {
  const results = await Promise.all(Object.entries(steps).map(([title, step]) => runStep(title, step, env)))
  if (results.includes(false)) process.exit(1)
}

/** The type check of a package. What it has learnt is kept, so that the next one takes seconds. */
export const typeCheck = (project) => [
  'npx',
  project === 'packages/web' ? 'vue-tsc' : 'tsc',
  ...['-p', project, '--incremental'],
  ...['--tsBuildInfoFile', `node_modules/.cache/types/${project.replace('/', '-')}.tsbuildinfo`],
]

export const PROJECTS = ['packages/shared', 'packages/web', 'packages/local-server', 'e2e', 'bench']
