import { XMLParser } from 'fast-xml-parser'
import { strFromU8, unzipSync, type Unzipped } from 'fflate'
import { Refusal } from '../http/refusal'

/** A small archive can unpack to gigabytes. */
const MOST_UNPACKED_BYTES = 100 * 2 ** 20

export const unreadable = () =>
  new Refusal(
    422,
    'office_damaged',
    'Diese Datei kann ich nicht lesen. Vielleicht ist sie beschädigt oder geschützt.',
  )

/** Word and Excel files are ZIP archives of XML parts. */
export function unpack(bytes: Uint8Array): Unzipped {
  let unpacked = 0
  try {
    return unzipSync(bytes, {
      filter({ originalSize }) {
        if ((unpacked += originalSize) > MOST_UNPACKED_BYTES) throw new Error('too large')
        return true
      },
    })
  } catch {
    throw unreadable()
  }
}

export interface XmlElement {
  /** Without its namespace; "#text" for a text. */
  name: string
  attributes: Record<string, string | undefined>
  children: XmlElement[]
  text: string
}

const parser = new XMLParser({
  preserveOrder: true,
  ignoreAttributes: false,
  attributeNamePrefix: '',
  removeNSPrefix: true,
  parseTagValue: false,
  trimValues: false,
  htmlEntities: true,
})

function elementOf({ ':@': attributes = {}, ...node }: Record<string, unknown>): XmlElement {
  const [name = '', content] = Object.entries(node)[0] ?? []
  const children = Array.isArray(content) ? content.map(elementOf) : []
  const text = name === '#text' ? String(content) : ''
  return { name, attributes: attributes as XmlElement['attributes'], children, text }
}

/** A part of the archive; one that is missing reads as empty. */
export function readPart(parts: Unzipped, path: string): XmlElement {
  try {
    return elementOf({ part: parts[path] ? parser.parse(strFromU8(parts[path])) : [] })
  } catch {
    throw unreadable()
  }
}

/** The outermost elements of these names, in the order of the text. */
export const findAll = (parent: XmlElement, ...names: string[]): XmlElement[] =>
  parent.children.flatMap((child) => (names.includes(child.name) ? [child] : findAll(child, ...names)))

export const textIn = (parent: XmlElement | undefined) =>
  parent
    ? findAll(parent, '#text')
        .map(({ text }) => text)
        .join('')
    : ''
