/*
 * Hands a new colleague's first sign-in over in two forms: plain text to copy, and an HTML card
 * that is printed from a hidden frame. Both take the same access data, show the expiry as a local
 * day and fall back to this app's login address when no other is given.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'
import type { StartCode } from '@vandrel/shared/wire/accounts'
import { publicUrl } from '@/api/serverAddress'
import { escapeHtml } from '@/platform/escapeHtml'

/** What a colleague needs for the first sign-in. It lives only while its card is shown. */
export interface StartCodeAccess {
  name: string
  loginName: string
  startCode: StartCode
  /** Where to sign in, when that is not this app. */
  url?: string
}

export const defaultLoginAddress = () => publicUrl('/login')

/** The local day of a timestamp as DD.MM.YYYY; empty when it is none. */
export function formatDayDate(timestamp: string): string {
  const moment = new Date(timestamp)
  return Number.isNaN(moment.getTime()) ? '' : formatIsoDate(todayIso(moment))
}

/**
 * Plain text, so the values go in as they are; the HTML card has to escape them.
 */
export const startCodeCopyText = ({ name, loginName, startCode, url }: StartCodeAccess) =>
  [
    `Dein Zugang zu Vandrel, ${name}`,
    `Anmeldename: ${loginName}`,
    `Startcode: ${startCode.code} (gilt bis ${formatDayDate(startCode.expiresAt)})`,
    `Anmelden: ${url ?? defaultLoginAddress()}`,
    'Danach legst Du Dein eigenes Passwort fest.',
  ].join('\n')

/**
 * Browsers may leave out background colours when printing; print-color-adjust: exact asks them to
 * keep the yellow header.
 */
const PRINT_STYLE = `
  @page { margin: 18mm }
  body { margin: 0; color: #16181D; font-family: system-ui, sans-serif; print-color-adjust: exact; -webkit-print-color-adjust: exact }
  .card { max-width: 120mm; border: 2px solid #16181D; border-radius: 6mm; overflow: hidden; break-inside: avoid }
  header { padding: 5mm 7mm; background: #FFD23F; font-size: 15pt; font-weight: 900 }
  dl { display: grid; gap: 4mm; margin: 0; padding: 6mm 7mm 7mm }
  dt { font-size: 9pt; letter-spacing: .06em; text-transform: uppercase }
  dd { margin: 0; font-size: 14pt; font-weight: 700; overflow-wrap: anywhere }
  .code { font: 700 26pt/1.1 ui-monospace, monospace; letter-spacing: .12em }
  .note { margin: 0; padding: 0 7mm 7mm; font-size: 10pt }
`

/** The card as a page of its own, to print and hand over. */
export function startCodeCardHtml({ name, loginName, startCode, url }: StartCodeAccess): string {
  // The value is escaped, label and look are not: pass only fixed text for those two. Without a
  // look, the expression yields '' and the dd gets no class.
  const pair = (label: string, value: string, look = '') =>
    `<div><dt>${label}</dt><dd${look && ` class="${look}"`}>${escapeHtml(value)}</dd></div>`
  const pairs = [
    pair('Name', name),
    pair('Anmeldename', loginName),
    pair('Startcode', startCode.code, 'code'),
    pair('Anmelden unter', url ?? defaultLoginAddress()),
  ]
  const until = escapeHtml(formatDayDate(startCode.expiresAt))
  return `<!doctype html>
<html lang="de">
<head><meta charset="utf-8"><title>Zugang – ${escapeHtml(name)}</title><style>${PRINT_STYLE}</style></head>
<body><div class="card">
<header>Vandrel · Dein Zugang</header>
<dl>${pairs.join('')}</dl>
<p class="note">Der Startcode gilt bis ${until} und nur einmal. Danach legst Du Dein eigenes Passwort fest.</p>
</div></body>
</html>`
}

const FRAME_REMAINS_MS = 1000

/**
 * Printing from a frame of its own keeps the app's page off the paper. When the frame gets no
 * document, nothing is printed and the caller is not told.
 */
export function printStartCodeCard(access: StartCodeAccess) {
  const frame = document.createElement('iframe')
  frame.setAttribute('aria-hidden', 'true')
  frame.style.cssText = 'position: fixed; right: 0; bottom: 0; width: 0; height: 0; border: 0'
  // A frame has no window or document until it is attached, so this must come before they are
  // read.
  document.body.append(frame)
  const { contentWindow, contentDocument } = frame
  if (!contentWindow || !contentDocument) {
    frame.remove()
    return
  }
  try {
    contentDocument.open()
    contentDocument.write(startCodeCardHtml(access))
    // Ends the writing, so that the browser can finish loading the page before it is printed.
    contentDocument.close()
    contentWindow.focus()
    contentWindow.print()
  } finally {
    // Also runs when writing or printing throws, so the frame with the start code doesn't stay
    // behind. The delay keeps the document alive where print returns before the browser is done
    // with it.
    setTimeout(() => frame.remove(), FRAME_REMAINS_MS)
  }
}
