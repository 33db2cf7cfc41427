const EXTERNAL_PROTOCOLS = ['https:', 'http:', 'mailto:', 'tel:']

/**
 * Whether an address from outside is a path of this app. Browsers read a backslash as a slash and skip tabs and line
 * ends, so `/\host` leads to another site just as `//host` does.
 */
export const isInternalHref = (value: unknown): value is string =>
  typeof value === 'string' && /^\/(?![\t\n\r]*[/\\])/.test(value)

/** The path when a link from outside leads into this app, else null. */
export const safeHref = (value: unknown): string | null => (isInternalHref(value) ? value : null)

/** The address when it leads to a web page, a mail or a call; null for all else, such as `javascript:`. */
export function safeExternalHref(value: unknown): string | null {
  if (typeof value !== 'string') return null
  try {
    const { protocol, href } = new URL(value)
    return EXTERNAL_PROTOCOLS.includes(protocol) ? href : null
  } catch {
    return null // no address at all
  }
}

const UNSAFE_PROTOCOLS = ['javascript:', 'vbscript:', 'data:', 'blob:', 'file:']

/**
 * The address to which an outside app takes its user back. Installed apps have schemes of their own, so only those are
 * refused that would run or open something here.
 */
export function safeReturnHref(value: unknown): string | null {
  if (typeof value !== 'string' || !URL.canParse(value)) return null
  const { protocol, href } = new URL(value)
  return UNSAFE_PROTOCOLS.includes(protocol) ? null : href
}

/** Opens an address from outside in a new window that can't reach ours. False when it is not safe to open. */
export function openExternal(value: unknown): boolean {
  const href = safeExternalHref(value)
  if (href) window.open(href, '_blank', 'noopener,noreferrer')
  return href !== null
}

/** Whether a path of the app is the chat's: its start, or a conversation. */
export const isChatPath = (path: string) => path === '/' || path === '/c' || path.startsWith('/c/')
