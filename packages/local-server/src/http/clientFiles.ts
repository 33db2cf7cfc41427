/*
 * Serves the built client from a folder. A request's path is decoded and checked, then looked up
 * as a file; if there is none, an address that looks like a page gets index.html, so that the
 * client can route it itself. Files stay in memory, keyed by their full path, together with their
 * compressed forms, until their time or size on disk changes. The headers are set in one place for
 * files and start page alike.
 */
import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Context } from 'hono'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
}
const COMPRESSED = /^(text\/|application\/(json|manifest|wasm)|image\/svg)/

const brotli = promisify(brotliCompress)
const deflate = promisify(gzip)

interface ClientFile {
  stamp: string
  bytes: Buffer
  type: string
  /** Compressed once, when a browser first asks for it. */
  encoded: Map<string, Promise<Buffer>>
}

/** Serves the built client: its files as they are, its start page for every other address. */
export function createClientFiles(folder: string) {
  const files = new Map<string, ClientFile>()

  async function load(path: string): Promise<ClientFile | null> {
    const file = join(folder, normalize(`/${path}`))
    // The separator matters: without it a neighbour such as "dist-old" would pass as part of
    // "dist".
    if (!file.startsWith(normalize(folder) + sep)) return null
    const info = await stat(file).catch(() => null)
    if (!info?.isFile()) return null
    // A rebuilt file gets a new stamp and replaces the whole entry, so its old compressed forms go
    // with it. The ETag is made from the stamp as well, not from the content.
    const stamp = `${info.mtimeMs}-${info.size}`
    const known = files.get(file)
    if (known?.stamp === stamp) return known
    const type = TYPES[extname(file)] ?? 'application/octet-stream'
    const loaded = { stamp, type, bytes: await readFile(file), encoded: new Map() }
    files.set(file, loaded)
    return loaded
  }

  async function send(c: Context, file: ClientFile, cacheControl: string): Promise<Response> {
    const tag = `"${createHash('sha1').update(file.stamp).digest('base64url')}"`
    c.header('Cache-Control', cacheControl)
    c.header('ETag', tag)
    c.header('Vary', 'Accept-Encoding')
    if (file.type.startsWith('text/html')) c.header('Content-Security-Policy', contentPolicy(file.bytes))
    // The policy, ETag and caching headers are set before this point, so a 304 carries them too.
    if (c.req.header('If-None-Match') === tag) return c.body(null, 304)

    c.header('Content-Type', file.type)
    const encoding = COMPRESSED.test(file.type) ? chooseEncoding(c.req.header('Accept-Encoding')) : null
    if (!encoding) return c.body(new Uint8Array(file.bytes))
    // Keeps the promise rather than its result, so requests that come in during the compression
    // wait for the same one.
    if (!file.encoded.has(encoding)) file.encoded.set(encoding, compress(file.bytes, encoding))
    c.header('Content-Encoding', encoding)
    return c.body(new Uint8Array(await file.encoded.get(encoding)!))
  }

  return async function serveClient(c: Context): Promise<Response> {
    const path = decodePath(c.req.path)
    if (path === null) return c.text('Ungültige Adresse.', 400)
    const wanted = path === '/__design' ? '/design.html' : path
    // "/" is the folder itself and no file, so it goes straight on to the start page.
    const file = wanted === '/' ? null : await load(wanted)
    if (file) {
      // Assets are kept for a year (31536000 seconds) without asking again, so changed content
      // there needs a new file name.
      return send(c, file, wanted.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache')
    }

    // A missing script must not be answered with a page, or the browser reports nonsense.
    const isPage = !wanted.startsWith('/assets/') && wanted !== '/design.html' && acceptsPage(c, wanted)
    const start = isPage ? await load('/index.html') : null
    if (start) return send(c, start, 'no-cache')
    // A page without index.html means that the client has not been built, hence 503 and not 404.
    return isPage
      ? c.text('Die Oberfläche ist noch nicht gebaut. Starte mit „npm start“.', 503)
      : c.text('Nicht gefunden.', 404)
  }
}

function decodePath(path: string): string | null {
  try {
    const decoded = decodeURIComponent(path)
    // Refuses a null character and any segment that is just "." or "..", behind either kind of
    // slash. Dots within a segment are fine, as in "/s/ein.token". Malformed escapes such as "%zz"
    // make the decoding throw and end as null too.
    return /\0|(^|[\\/])\.\.?([\\/]|$)/.test(decoded) ? null : decoded
  } catch {
    return null
  }
}

/**
 * "/ablage" counts as a page for any client, while a path with an extension needs text/html in the
 * Accept header.
 */
const acceptsPage = (c: Context, path: string) =>
  (c.req.header('Accept') ?? '').includes('text/html') || extname(path) === ''

function chooseEncoding(accepted = ''): 'br' | 'gzip' | null {
  if (/\bbr\b/.test(accepted)) return 'br'
  return /\bgzip\b/.test(accepted) ? 'gzip' : null
}

/**
 * Quality 6 instead of Brotli's default of 11 gives up some size for speed, as a browser is
 * waiting for the first result.
 */
function compress(bytes: Buffer, encoding: 'br' | 'gzip'): Promise<Buffer> {
  return encoding === 'gzip'
    ? deflate(bytes)
    : brotli(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } })
}

/**
 * Only the page's own inline scripts run. Requests may go anywhere, because the server's address is a
 * setting of the client.
 */
function contentPolicy(page: Buffer): string {
  // Scripts with a src are skipped, as 'self' covers them. The text between the tags is hashed
  // exactly as it stands, blanks included, because the browser does the same:
  // "<script>start()</script>" gives the hash of "start()".
  const inline = [...page.toString().matchAll(/<script(?![^>]*\ssrc=)[^>]*>([\s\S]*?)<\/script>/g)]
  const hashes = inline.map(
    ([, code = '']) => `'sha256-${createHash('sha256').update(code).digest('base64')}'`,
  )
  return [
    "default-src 'self'",
    ["script-src 'self' 'wasm-unsafe-eval'", ...hashes].join(' '),
    "worker-src 'self' blob:",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: http: https:",
    "media-src 'self' data: blob:",
    "font-src 'self' data:",
    "frame-src 'self' blob:",
    'connect-src * data: blob:',
    "object-src 'none'",
    "base-uri 'self'",
    "frame-ancestors 'self'",
  ].join('; ')
}
