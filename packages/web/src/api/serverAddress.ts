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
