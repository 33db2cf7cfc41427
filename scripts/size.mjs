// What the sign-in screen loads before it can be used, against its limit: npm run size
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { root } from './install.mjs'

const LIMIT_KB = 200
const SCREEN = 'src/entry/LoginView.vue'

const dist = join(root, 'packages/web/dist')
const manifest = JSON.parse(readFileSync(join(dist, '.vite/manifest.json'), 'utf8'))

/** The scripts of a chunk with all that it imports at once. */
function scriptsOf(key, found = new Set()) {
  const chunk = manifest[key]
  if (!chunk) throw new Error(`The build has no ${key}.`)
  if (found.has(chunk.file)) return found
  found.add(chunk.file)
  for (const imported of chunk.imports ?? []) scriptsOf(imported, found)
  return found
}

const scripts = [...scriptsOf(SCREEN, scriptsOf('index.html'))]
const kilobytes =
  scripts.reduce((sum, file) => sum + gzipSync(readFileSync(join(dist, file))).length, 0) / 1024
console.log(
  `Sign-in screen: ${kilobytes.toFixed(1)} KB of JavaScript (gzip) in ${scripts.length} files; limit ${LIMIT_KB} KB.`,
)
if (kilobytes > LIMIT_KB) process.exit(1)
