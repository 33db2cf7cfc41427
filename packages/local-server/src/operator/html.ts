/**
 * Turns text into HTML that shows it literally, and wraps markup into a complete German page.
 * escapeHtml looks up its replacements in ENTITIES, so the signs in its pattern and the keys here
 * have to match.
 */
const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/**
 * All signs are replaced in a single pass, so the "&" of a fresh "&lt;" isn't escaped again: "a<b"
 * gives "a&lt;b".
 */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!)

const STYLE = `
  :root { color-scheme: light dark; font: 16px/1.6 system-ui, sans-serif; }
  body { max-width: 44rem; margin: 0 auto; padding: 2rem 1.25rem 4rem; }
  h1, h2 { line-height: 1.25; }
  h2 { margin-top: 2.5rem; }
  code { font-size: 0.92em; overflow-wrap: anywhere; }
  pre { overflow-x: auto; padding: 0.9rem 1rem; border-radius: 10px; background: light-dark(#f4f3ef, #26262b); }
`

/** `body` is markup: whatever came from outside has to be escaped before. */
export const pageHtml = (title: string, body: string) =>
  `<!doctype html><html lang="de"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">` +
  `<title>${escapeHtml(title)}</title><style>${STYLE}</style></head><body>${body}</body></html>`
