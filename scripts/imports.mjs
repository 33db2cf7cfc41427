// Holds the direction of imports between the rooms of the client, and keeps cycles out: npm run imports
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import { root } from './install.mjs'
import { roomOf, ROOMS } from './rooms.mjs'

const CLIENT = join(root, 'packages/web/src')
const OTHER_SOURCES = ['packages/shared/src', 'packages/local-server/src'].map((path) => join(root, path))

/** The only files that collect others by file name. All but those of the cards look upwards, lazily. */
const REGISTRIES =
  /^(router\/screens|navigation\/frameParts|settings\/frame\/pageLoaders|design\/page\/families|pendro\/cards\/(registry|allSamples))\.ts$/

const IMPORT =
  /(?:\b(?:import|export)\s+(type\b)?(?:[^'"();]*?\sfrom\s+)?|\b(import)\(\s*)['"`]([^'"`?\n]+)[^'"`\n]*['"`]/g

const isFile = (path) => existsSync(path) && statSync(path).isFile()
const inClient = (file) => relative(CLIENT, file).split(sep).join('/')
const short = (file) => (file.startsWith(CLIENT) ? inClient(file) : relative(root, file))
const codeOf = (file) => readFileSync(file, 'utf8').replace(/^\s*\/\*[\s\S]*?\*\/|^\s*\/\/.*$/gm, '')

const sourcesIn = (folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.(ts|vue)$/.test(name) && !name.endsWith('.test.ts'))
    .map((name) => join(folder, name))

function locate(name, from) {
  if (!/^(@\/|\.)/.test(name)) return undefined
  const path = name.startsWith('@/') ? join(CLIENT, name.slice(2)) : resolve(dirname(from), name)
  return [path, `${path}.ts`, join(path, 'index.ts')].find(isFile)
}

/** `isEager`: the import runs when the file does, unlike one of types or a lazy one. */
const importsOf = (file) =>
  [...codeOf(file).matchAll(IMPORT)]
    .map(([, type, lazy, name]) => ({ target: locate(name, file), isEager: !type && !lazy }))
    .filter(({ target }) => target)

const clientFiles = sourcesIn(CLIENT)
const graph = new Map(
  [...clientFiles, ...OTHER_SOURCES.flatMap(sourcesIn)].map((file) => [file, importsOf(file)]),
)

function* directionProblems(file) {
  // The cards' samples serve only tests and the design page, so they may build on the helpers of tests.
  const room = inClient(file).startsWith('pendro/cards/samples/') ? 'testing' : roomOf(inClient(file))
  if (!room) return yield `${short(file)} lies in no room of scripts/rooms.mjs`
  if (codeOf(file).includes('import.meta.glob') && !REGISTRIES.test(inClient(file))) {
    yield `${short(file)} collects files by pattern, but is no registry`
  }
  for (const { target } of graph.get(file)) {
    if (ROOMS.indexOf(roomOf(inClient(target))) > ROOMS.indexOf(room)) {
      yield `${short(file)} imports ${short(target)} from a higher room`
    }
  }
}

/** Screens are found by their file name, so one would hide the other. */
function* screensOfOneName() {
  const seen = new Map()
  for (const file of clientFiles.filter((path) => path.endsWith('View.vue'))) {
    const twin = seen.get(basename(file))
    if (twin) yield `${short(file)} has the name of ${short(twin)}`
    seen.set(basename(file), file)
  }
}

const visited = new Set()
function* cyclesFrom(file, path = []) {
  if (path.includes(file))
    return yield `cycle: ${[...path.slice(path.indexOf(file)), file].map(short).join(' → ')}`
  if (visited.has(file)) return
  visited.add(file)
  for (const { target, isEager } of graph.get(file) ?? []) {
    if (isEager && target !== file) yield* cyclesFrom(target, [...path, file])
  }
}

const problems = [
  ...clientFiles.flatMap((file) => [...directionProblems(file)]),
  ...screensOfOneName(),
  ...[...graph.keys()].flatMap((file) => [...cyclesFrom(file)]),
]
if (problems.length > 0) {
  console.error(problems.join('\n'))
  process.exit(1)
}
console.log(`${graph.size} files import in one direction, without cycles.`)
