import { createHash } from 'node:crypto'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build, type Plugin, type ResolvedConfig, type Rollup } from 'vite'

/** What the app needs beside its code: the parts of the public folder, and the Latin letters of its typeface. */
const PUBLIC_FILES = [
  '/icon.svg',
  '/icons/icon-192.png',
  '/icons/icon-512.png',
  '/icons/maskable-512.png',
  '/manifest.webmanifest',
]
const CODE_OR_LETTERS = /^assets\/(?:.+\.(?:m?js|css)|inter-latin-opsz-normal-.+\.woff2)$/

export const precachePaths = (files: string[]) => [
  '/',
  '/index.html',
  ...files
    .filter((file) => CODE_OR_LETTERS.test(file))
    .map((file) => `/${file}`)
    .sort(),
  ...PUBLIC_FILES,
]

/** Writes the service worker to `/sw.js`, with the list of all files that the app needs to start without network. */
export function serviceWorker(entry: string): Plugin {
  let config: ResolvedConfig

  return {
    name: 'service-worker',
    apply: 'build',
    configResolved: (resolved) => void (config = resolved),
    async writeBundle({ dir = config.build.outDir }, bundle) {
      const urls = precachePaths(Object.keys(bundle))
      const version = await versionOf(dir, urls)
      const code = await bundleWorker(entry, config)
      await writeFile(join(dir, 'sw.js'), `self.__PRECACHE__=${JSON.stringify({ version, urls })};\n${code}`)
    },
  }
}

/** Changes with any byte of any file, also of those whose names stay the same. */
async function versionOf(folder: string, urls: string[]) {
  const hash = createHash('sha256')
  for (const url of urls) {
    hash.update(url).update(await readFile(join(folder, url === '/' ? 'index.html' : url)))
  }
  return hash.digest('hex').slice(0, 8)
}

async function bundleWorker(entry: string, { resolve, build: { target, minify } }: ResolvedConfig) {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: resolve.alias },
    build: { write: false, target, minify, rollupOptions: { input: entry, output: { format: 'iife' } } },
  })
  const { output } = (Array.isArray(result) ? result[0] : result) as Rollup.RollupOutput
  return output[0].code
}
