/** The path when a link from outside leads into this app, else null. */
export const safeHref = (value: unknown): string | null =>
  typeof value === 'string' && value.startsWith('/') && !value.startsWith('//') ? value : null
