import { sanitizeMailHtml } from '@/work/mail/message/sanitizeMailHtml'

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

const escaped = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign)

/** A mail is a paper: dark on white, also at night. */
const STYLE = `
body { margin: 0; font: 14.5px/1.5 'Inter Variable', Inter, system-ui, sans-serif; color: #16181d; overflow-wrap: anywhere }
img { max-width: 100%; height: auto }
a { color: inherit }
pre { margin: 0; font: inherit; white-space: pre-wrap }`

/** The page that shows a mail. It is a stranger's markup, so it belongs in a frame without scripts and origin. */
export function mailFrameDocument(mail: { bodyHtml?: string | null; bodyText?: string | null }): string {
  const body = mail.bodyHtml ? sanitizeMailHtml(mail.bodyHtml) : `<pre>${escaped(mail.bodyText ?? '')}</pre>`
  return `<!doctype html><meta charset="utf-8"><base target="_blank"><style>${STYLE}</style><body>${body}`
}
