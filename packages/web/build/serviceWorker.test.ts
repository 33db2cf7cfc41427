// @vitest-environment node
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { serviceWorker } from './serviceWorker'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))
let folder = ''

// A small app in a temporary folder: the page loads main.js, which imports a screen and an engine
// on demand, so both become chunks that the start page doesn't name.
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'worker-'))
  await mkdir(join(folder, 'lazy'))
  await writeFile(join(folder, 'index.html'), '<script type="module" src="./main.js"></script>')
  await writeFile(join(folder, 'main.js'), "import('./lazy/screen.js'); import('./lazy/engine.js')")
  // 100,000 characters make this the largest file by far, which the check of the order relies on.
  await writeFile(join(folder, 'lazy/engine.js'), `console.log('${'x'.repeat(100_000)}')`)
  await writeFile(join(folder, 'lazy/screen.js'), "import './screen.css'\nconsole.log('screen')")
  await writeFile(join(folder, 'lazy/screen.css'), 'p { color: red }')
})
afterAll(() => rm(folder, { recursive: true }))

/**
 * Runs a real build with the plugin and reads the list back from the first line of sw.js, which
 * the plugin writes ahead of the worker's code.
 */
async function builtWorker() {
  await build({
    root: folder,
    configFile: false,
    logLevel: 'silent',
    publicDir: here('../public'),
    resolve: { alias: { '@': here('../src') } },
    plugins: [serviceWorker(here('../src/pwa/worker/worker.ts'))],
  })
  const code = await readFile(join(folder, 'dist/sw.js'), 'utf8')
  const precache = JSON.parse(/^self\.__PRECACHE__=(.+);\n/.exec(code)![1]!) as {
    version: string
    urls: string[]
  }
  return { code, ...precache }
}

it('lists all that the app needs to start without network, under a version of its content', async () => {
  const { code, urls, version } = await builtWorker()
  // Content hashes have 8 characters and become "*", while "icon-192.png" stays, since 192 is too
  // short to match.
  const withoutHashes = urls.map((url) => url.replace(/-[\w-]{8}\./, '-*.'))
  expect(withoutHashes.toSorted()).toEqual([
    '/',
    '/assets/engine-*.js',
    '/assets/index-*.js',
    '/assets/screen-*.css',
    '/assets/screen-*.js',
    '/icon.svg',
    '/icons/icon-192.png',
    '/icons/icon-512.png',
    '/icons/maskable-512.png',
    '/index.html',
    '/manifest.webmanifest',
  ])
  // Half a list can start the app, and the screens don't wait for what is large.
  expect(withoutHashes.slice(0, 3).toSorted()).toEqual(['/', '/assets/index-*.js', '/index.html'])
  // Files that the start doesn't need are sorted by size, so the engine comes after even the
  // icons.
  expect(withoutHashes.at(-1)).toBe('/assets/engine-*.js')
  expect(version).toMatch(/^[0-9a-f]{8}$/)
  expect(code).not.toMatch(/\bimport\b/) // it runs as a classic script

  // The screen changes its text and drops its stylesheet; the next build must then carry another
  // version.
  await writeFile(join(folder, 'lazy/screen.js'), "console.log('another')")
  expect((await builtWorker()).version).not.toBe(version)
})
