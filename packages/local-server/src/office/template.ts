import { strFromU8, strToU8, zipSync } from 'fflate'
import { unpack, unreadable } from './officeFile'

const TEXT_PART = /^word\/(document|header\d*|footer\d*)\.xml$/
const TEXT_ELEMENT = /<w:t(?: [^>/]*)?>([^<]*)<\/w:t>/g
/** It may have several words: {{neuer Preis}}. */
export const PLACEHOLDER = /\{\{\s*([\p{L}\d_.-][\p{L}\d_. -]{0,60}?)\s*\}\}/gu

const escapeXml = (text: string) =>
  text
    .replace(/\p{Cc}/gu, ' ')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')

/** Word cuts a text into pieces wherever it likes, also within a placeholder: the value goes where that begins. */
function fillParagraph(xml: string, valueOf: (key: string) => string) {
  const whole = [...xml.matchAll(TEXT_ELEMENT)].map(([, piece]) => piece).join('')
  const signs = whole.split('')
  const found = [...whole.matchAll(PLACEHOLDER)]
  if (found.length === 0) return xml
  for (const { 0: placeholder, 1: key, index } of found) {
    signs.fill('', index, index + placeholder.length)
    signs[index] = escapeXml(valueOf(key!))
  }
  let end = 0
  return xml.replace(TEXT_ELEMENT, (_element, piece: string) => {
    end += piece.length
    return `<w:t xml:space="preserve">${signs.slice(end - piece.length, end).join('')}</w:t>`
  })
}

function fillParts(bytes: Uint8Array, valueOf: (key: string) => string) {
  const parts = unpack(bytes)
  if (!parts['word/document.xml']) throw unreadable()
  for (const [path, xml] of Object.entries(parts).filter(([name]) => TEXT_PART.test(name))) {
    const paragraphs = strFromU8(xml).split('</w:p>')
    parts[path] = strToU8(paragraphs.map((one) => fillParagraph(one, valueOf)).join('</w:p>'))
  }
  return parts
}

/** The keys of a Word file's `{{placeholders}}`, each once. */
export function placeholdersIn(bytes: Uint8Array): string[] {
  const keys = new Set<string>()
  fillParts(bytes, (key) => {
    keys.add(key)
    return ''
  })
  return [...keys]
}

/** A placeholder without a value stays, in square brackets. */
export function fillTemplate(bytes: Uint8Array, values: ReadonlyMap<string, string | null>) {
  const missing = new Set<string>()
  const parts = fillParts(bytes, (key) => {
    const value = values.get(key) ?? null
    if (value === null) missing.add(key)
    return value ?? `[${key}]`
  })
  return { bytes: zipSync(parts), missing: [...missing] }
}
