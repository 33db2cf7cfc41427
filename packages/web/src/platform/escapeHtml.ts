/**
 * Puts plain values into HTML markup: null and undefined become an empty text, while 0 stays "0".
 */
const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/**
 * One pass over the text, so the `&` of an entity just written is not escaped again.
 */
export const escapeHtml = (value: string | number | null | undefined) =>
  String(value ?? '').replace(/[&<>"]/g, (sign) => ENTITIES[sign]!)

/** An element around a plain text. */
export const textElement = (tag: string, text: string | null | undefined, className?: string) =>
  `<${tag}${className ? ` class="${className}"` : ''}>${escapeHtml(text)}</${tag}>`
