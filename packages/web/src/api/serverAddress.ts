import { isAppShell } from '@/platform/environment'

/**
 * Query parameters by name: texts, numbers, booleans or lists of these. `null`, `undefined` and empty texts are left
 * out; `false` and `0` are sent. (No `Record`, which interfaces don't fit.)
 */
export type Query = object

/** Empty while the server is the page's own origin. */
let baseUrl = ''

export function setApiBaseUrl(url: string) {
  baseUrl = url.trim().replace(/\/+$/, '')
}

export const apiBaseUrl = () => baseUrl

export const apiUrl = (path: string) => `${baseUrl}${path}`

/** Where others reach this app. The page of a phone or desktop shell has an origin that exists only on its device. */
export const publicOrigin = () => (isAppShell ? baseUrl : location.origin)

/** The full address of one of the app's paths, for a link or a QR code that goes to somebody else. */
export const publicUrl = (path: string) => `${publicOrigin()}${path}`

export function apiUrlWithQuery(path: string, query?: Query): string {
  const url = /^https?:\/\//.test(path) ? path : apiUrl(path)
  const parameters = encodeQuery(query)
  if (!parameters) return url
  return `${url}${url.includes('?') ? '&' : '?'}${parameters}`
}

function encodeQuery(query: Query = {}) {
  const parameters = new URLSearchParams()
  for (const [name, value] of Object.entries<unknown>({ ...query })) {
    if (value == null || value === '') continue
    for (const item of Array.isArray(value) ? value : [value]) parameters.append(name, String(item))
  }
  return parameters.toString()
}

/** Whether `url` leads to our own server. The bearer token goes nowhere else. */
export function isOwnServer(url: string): boolean {
  const page = globalThis.location?.href
  try {
    return new URL(url, page).origin === new URL(baseUrl || page).origin
  } catch {
    return false // no address at all
  }
}
