// Lint, format, imports, types and unit tests of some rooms only: npm run check -- papers/archive stores e2e/archive
// `--fix` lets lint and format mend what they can first.
import { existsSync } from 'node:fs'
import { join, relative, resolve } from 'node:path'
import { installPackages, root, run } from './install.mjs'
import { PROJECTS, runSideBySide, typeCheck } from './steps.mjs'

const HOMES = ['packages/web/src', 'packages', '.']

/** A room of the client, a package, or any path from the root. */
function pathOf(name) {
  const path = HOMES.map((home) => resolve(join(root, home), name)).find(existsSync)
  if (path) return relative(root, path) || '.'
  console.error(`There is no room or path "${name}".`)
  process.exit(1)
}

const words = process.argv.slice(2)
const paths = words.filter((word) => word !== '--fix').map(pathOf)
if (paths.length === 0) {
  console.error('Name a room or a path: npm run check -- papers/archive')
  process.exit(1)
}
const liesIn = (inner, outer) => outer === '.' || `${inner}/`.startsWith(`${outer}/`)
const projects = PROJECTS.filter((project) =>
  paths.some((path) => liesIn(path, project) || liesIn(project, path)),
)
const fix = words.includes('--fix')

installPackages()
if (fix) run('npx', ['prettier', '--write', '--log-level', 'warn', ...paths])
await runSideBySide({
  Lint: [
    'npx',
    'eslint',
    '--max-warnings',
    '0',
    '--no-error-on-unmatched-pattern',
    ...(fix ? ['--fix'] : []),
    ...paths,
  ],
  ...(!fix && { Format: ['npx', 'prettier', '--check', '--log-level', 'warn', ...paths] }),
  Imports: ['node', 'scripts/imports.mjs'],
  ...Object.fromEntries(projects.map((project) => [`Types of ${project}`, typeCheck(project)])),
  'Unit tests': [
    'npx',
    'vitest',
    'run',
    '--passWithNoTests',
    '--reporter',
    'dot',
    '--maxWorkers',
    '3',
    ...paths,
  ],
})
