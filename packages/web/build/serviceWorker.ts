import { createHash } from 'node:crypto'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build, type Plugin, type ResolvedConfig, type Rollup } from 'vite'

const PUBLIC_FILES = [
  '/icon.svg',
  '/icons/icon-192.png',
  '/icons/icon-512.png',
  '/icons/maskable-512.png',
  '/manifest.webmanifest',
]
const CODE = /^assets\/.+\.(?:m?js|css)$/
/** The Latin letters of the typeface, and what the PDF renderer needs to read scanned pages. */
const BESIDE_CODE = /^assets\/(?:inter-latin-opsz-normal|jbig2|openjpeg|qcms_bg)-/

const START_PAGES = ['/', '/index.html']

const precachePaths = (files: string[]) => [
  ...START_PAGES,
  ...files
    .filter((file) => CODE.test(file) || BESIDE_CODE.test(file))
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
      const files = await readFiles(dir, precachePaths(Object.keys(bundle)))
      const startPage = String(files[0]!.content)
      const isNeededToStart = ({ url }: PrecachedFile) => START_PAGES.includes(url) || startPage.includes(url)
      files.sort(
        (a, b) =>
          Number(isNeededToStart(b)) - Number(isNeededToStart(a)) || // a line may break at any moment
          a.content.length - b.content.length, // on a slow one the screens don't wait for the large engines
      )
      const urls = files.map(({ url }) => url)
      const version = versionOf(files)
      const code = await bundleWorker(entry, config)
      await writeFile(join(dir, 'sw.js'), `self.__PRECACHE__=${JSON.stringify({ version, urls })};\n${code}`)
    },
  }
}

interface PrecachedFile {
  url: string
  content: Buffer
}

const readFiles = (folder: string, urls: string[]): Promise<PrecachedFile[]> =>
  Promise.all(
    urls.map(async (url) => ({
      url,
      content: await readFile(join(folder, url === '/' ? 'index.html' : url)),
    })),
  )

/** Changes with any byte of any file, also of those whose names stay the same. */
function versionOf(files: PrecachedFile[]) {
  const hash = createHash('sha256')
  for (const { url, content } of files) hash.update(url).update(content)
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
