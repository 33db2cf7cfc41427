import DOMPurify, { type Config } from 'dompurify'
import { safeExternalHref } from '@/platform/links'

/** Gone with all that they hold. */
const REMOVED = [
  ...['script', 'iframe', 'object', 'embed', 'form', 'input', 'button', 'textarea', 'select'],
  ...['link', 'meta', 'style', 'base', 'svg', 'math', 'noscript', 'template'],
  ...['audio', 'video', 'picture', 'source', 'track', 'map', 'dialog'],
]

const CONFIG: Config & { RETURN_DOM: true } = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: REMOVED,
  ADD_FORBID_CONTENTS: REMOVED,
  // Names would reach into the page, the others fetch from a server.
  FORBID_ATTR: [
    'id',
    'class',
    'name',
    'background',
    'poster',
    'srcset',
    'usemap',
    'popover',
    'popovertarget',
  ],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  RETURN_DOM: true,
}

/** Text, colours, boxes and tables. What is missing here fetches something or leaves its place. */
const STYLES =
  /^(color|background-color|direction|display|float|clear|opacity|visibility|overflow(-[xy]|-wrap)?|(min-|max-)?(width|height)|box-sizing|(margin|padding)-.*|border-(?!image).*|table-layout|caption-side|empty-cells|vertical-align|line-height|letter-spacing|list-style-(type|position)|(font|text|white-space|word)-.*|white-space)$/
const FETCHES = /url|image|src|\\/i

function keepHarmlessStyles({ style }: HTMLElement) {
  const kept = [...style].filter((name) => STYLES.test(name) && !FETCHES.test(style.getPropertyValue(name)))
  const css = kept.map((name) => `${name}: ${style.getPropertyValue(name)}`)
  style.cssText = css.join('; ')
}

/** A mail's body stays behind. White text would be lost without the dark ground that it gives the whole mail. */
function withBodyColours(body: HTMLElement) {
  const ground = body.style.backgroundColor || body.getAttribute('bgcolor')
  if (!ground) return body.innerHTML
  const paper = body.ownerDocument.createElement('div')
  paper.style.backgroundColor = ground
  paper.style.color = body.style.color || body.getAttribute('text') || ''
  while (body.firstChild) paper.append(body.firstChild)
  return paper.outerHTML
}

/**
 * A stranger's mail made safe to show in the page: nothing in it runs, fetches from a server or leaves its place. It
 * works on an inert copy, so nothing happens while it is read either.
 */
export function sanitizeMailHtml(html: string): string {
  const body = DOMPurify.sanitize(html, CONFIG) as HTMLElement | null
  if (!body) return ''
  for (const element of body.querySelectorAll<HTMLElement>('*')) {
    if (element.hasAttribute('style')) keepHarmlessStyles(element)
  }
  for (const image of body.querySelectorAll('[src]')) {
    if (!/^data:image\//i.test(image.getAttribute('src')!.trim())) image.removeAttribute('src')
  }
  for (const link of body.querySelectorAll('a')) {
    const href = safeExternalHref(link.getAttribute('href'))
    if (href) link.setAttribute('href', href)
    else link.removeAttribute('href') // it would lead into the app itself
    link.setAttribute('target', '_blank')
    link.setAttribute('rel', 'noopener noreferrer')
  }
  return withBodyColours(body)
}
