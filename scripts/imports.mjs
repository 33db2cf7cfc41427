// Holds the direction of imports between the rooms of the client, and keeps cycles out: npm run imports
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { root } from './install.mjs'

const SOURCE = join(root, 'packages/web/src')

/** From the ground up. A file may import from its own storey and from those below it. */
const STOREYS = [
  ['platform'],
  ['api'],
  ['offline', 'stores'],
  ['design', 'mentions'],
  ['router', 'pwa'], // the router reaches screens only when they are shown, so they may use its addresses and rules
  [], // one room per subject: every room not named here
  ['shell'],
  ['start.ts', 'App.vue', 'main.ts'],
]
const SUBJECTS = STOREYS.findIndex((rooms) => rooms.length === 0)

const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
  .map((name) => join(SOURCE, name))
  .filter((file) => /\.(ts|vue)$/.test(file) && !/\.test\.ts$/.test(file) && statSync(file).isFile())

const roomOf = (file) => relative(SOURCE, file).split(/[\\/]/)[0]
function storeyOf(file) {
  const storey = STOREYS.findIndex((rooms) => rooms.includes(roomOf(file)))
  return storey < 0 ? SUBJECTS : storey
}

/** Static imports only: what loads later may look up, so that screens come when they are shown. */
function importsOf(file) {
  const code = readFileSync(file, 'utf8').replace(/\/\*[\s\S]*?\*\/|^\s*\/\/.*$/gm, '')
  return [...code.matchAll(/^\s*(?:import|export)\s+(?!type\b)(?:[^'"()]*?\sfrom\s+)?['"]([^'"]+)['"]/gm)]
    .map(([, name]) =>
      name.startsWith('@/')
        ? join(SOURCE, name.slice(2))
        : name.startsWith('.')
          ? resolve(dirname(file), name)
          : null,
    )
    .map(
      (path) =>
        path &&
        [path, `${path}.ts`, join(path, 'index.ts')].find(
          (candidate) => existsSync(candidate) && statSync(candidate).isFile(),
        ),
    )
    .filter((path) => path && /\.(ts|vue)$/.test(path))
}

const graph = new Map(files.map((file) => [file, importsOf(file)]))
const short = (file) => relative(SOURCE, file)
const problems = []

for (const [file, targets] of graph) {
  for (const target of targets) {
    if (storeyOf(target) > storeyOf(file))
      problems.push(`${short(file)} imports ${short(target)} from a higher room`)
  }
}

const done = new Set()
function visit(file, path) {
  if (path.includes(file)) {
    problems.push(`cycle: ${[...path.slice(path.indexOf(file)), file].map(short).join(' → ')}`)
    return
  }
  if (done.has(file)) return
  for (const target of graph.get(file) ?? []) visit(target, [...path, file])
  done.add(file)
}
for (const file of files) visit(file, [])

if (problems.length > 0) {
  console.error(problems.join('\n'))
  process.exit(1)
}
console.log(`${files.length} files import in one direction, without cycles.`)
