const WITH_SCHEME = /^(https?:\/\/|mailto:|tel:)/i
const MAIL_ADDRESS = /^[^\s@/]+@[^\s@/]+\.[^\s@/]+$/
const PHONE_NUMBER = /^\+?[\d\s/()-]{6,}$/
const DOMAIN = /^[\p{L}\d_-]+(\.[\p{L}\d_-]+)+(\/\S*)?$/u

/** The target for what somebody typed as a web address, mail address or phone number; empty for anything else. */
export function normalizeLinkHref(typed: string): string {
  const text = typed.trim()
  if (WITH_SCHEME.test(text)) return text
  if (MAIL_ADDRESS.test(text)) return `mailto:${text}`
  if (PHONE_NUMBER.test(text) && /\d/.test(text)) return `tel:${text.replace(/[^\d+]/g, '')}`
  return DOMAIN.test(text) ? `https://${text}` : ''
}
