/*
 * Takes a raw mail apart into a readable text and the papers attached to it. The source is held as
 * Latin-1, one character per byte, until the charset of a header word or a part is known. The
 * multipart tree is flattened into its leaves, from which readMail picks one body to show and the
 * enclosures to hand on.
 */
import { formatIsoDate, todayIso } from '@vandrel/shared'

/**
 * A leaf of the mail, its transfer encoding already undone.
 */
interface Part {
  type: string
  name: string
  isInline: boolean
  bytes: Buffer
}

export type Enclosure = Pick<Part, 'name' | 'bytes'> & { mime: string }

const FILED = /^(application\/(pdf|xml)|text\/xml|image\/(jpeg|png|heic|tiff))$/

const decode = (bytes: Uint8Array, charset = 'utf-8') => {
  try {
    return new TextDecoder(charset).decode(bytes)
  } catch {
    return new TextDecoder().decode(bytes) // an alphabet that nobody knows
  }
}

/**
 * Soft line breaks go first, so that a word cut by one closes up again. „=C3=BC“ then gives the
 * two bytes C3 and BC, which only decoding as UTF-8 turns into „ü“.
 */
const unquote = (text: string) =>
  Buffer.from(
    text
      .replace(/=\r?\n/g, '')
      .replace(/=([\dA-F]{2})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16))),
    'latin1',
  )

/** "=?utf-8?Q?Rechnung_f=C3=BCr_Dezember?=", or the same as plain UTF-8 */
const readWords = (text: string) =>
  decode(Buffer.from(text, 'latin1'))
    .replace(/(\?=)\s+(?==\?)/g, '$1')
    .replace(/=\?([^?]+)\?([bq])\?([^?]*)\?=/gi, (_, charset: string, kind: string, word: string) =>
      decode(/b/i.test(kind) ? Buffer.from(word, 'base64') : unquote(word.replaceAll('_', ' ')), charset),
    )

/**
 * Folded header lines are joined before any field is looked up. A missing field gives an empty
 * string, and without a blank line the whole source counts as head.
 */
function splitHead(source: string) {
  const [end = ''] = /\r?\n\r?\n/.exec(source) ?? []
  const at = end ? source.indexOf(end) : source.length
  const head = source.slice(0, at).replace(/\r?\n[ \t]+/g, ' ')
  const field = (name: string) => new RegExp(`^${name}:\\s*(.*)$`, 'im').exec(head)?.[1]?.trim() ?? ''
  return { field, body: source.slice(at + end.length) }
}

/**
 * The separator before the name keeps „name“ from matching inside „filename“.
 */
const parameter = (header: string, name: string) =>
  new RegExp(`[;\\s]${name}="?([^";]+)"?`, 'i').exec(header)?.[1]?.trim()

function partsOf(source: string): Part[] {
  const { field, body } = splitHead(source)
  const kind = field('Content-Type') || 'text/plain'
  const type = /^[^;\s]+/.exec(kind)![0].toLowerCase()
  const boundary = type.startsWith('multipart/') && parameter(kind, 'boundary')
  // Splitting at the boundary also yields what precedes the first part and the rest after the
  // closing mark; the slice drops both.
  if (boundary)
    return body
      .split(`--${boundary}`)
      .slice(1, -1)
      .flatMap((part) => partsOf(part.replace(/^\r?\n/, '')))

  const place = field('Content-Disposition')
  const encoding = field('Content-Transfer-Encoding').toLowerCase()
  const raw =
    encoding === 'base64'
      ? Buffer.from(body, 'base64')
      : encoding === 'quoted-printable'
        ? unquote(body)
        : Buffer.from(body, 'latin1')
  // Text of the mail itself is recoded to UTF-8, which withoutMarkup relies on. Attached text
  // keeps its own bytes.
  const isText = type.startsWith('text/') && !/^attachment/i.test(place)
  return [
    {
      type,
      name: readWords(parameter(place, 'filename') ?? parameter(kind, 'name') ?? ''),
      isInline: /^inline/i.test(place) || field('Content-ID') !== '',
      bytes: isText ? Buffer.from(decode(raw, parameter(kind, 'charset'))) : raw,
    },
  ]
}

/** A mail as one reads it, and the papers that it brings; the pictures of its text are none. */
export function readMail(file: Uint8Array): { text: string; enclosures: Enclosure[] } {
  const source = Buffer.from(file).toString('latin1')
  const { field } = splitHead(source)
  const parts = partsOf(source)
  // A text part with a name counts as a file, not as the message. Plain text wins over HTML,
  // wherever it stands.
  const written = parts.filter(({ name, type }) => !name && type.startsWith('text/'))
  const shown = written.find(({ type }) => type === 'text/plain') ?? written[0]
  // A missing or unreadable date gives NaN, and its line is then left out of the head.
  const sentAt = Date.parse(field('Date'))
  const head = [
    ['Von', readWords(field('From')).replace(/^<(.+)>$/, '$1')],
    ['An', readWords(field('To'))],
    ['Datum', sentAt ? formatIsoDate(todayIso(new Date(sentAt))) : ''],
    ['Betreff', readWords(field('Subject'))],
  ]
  // Only images are dropped for being inline: a PDF shown within the mail is still a paper.
  const enclosures = parts
    .filter(
      ({ name, type, isInline }) => name && FILED.test(type) && !(isInline && type.startsWith('image/')),
    )
    .map(({ name, type, bytes }) => ({ name, mime: type, bytes }))
  const text = [
    ...head.filter(([, value]) => value).map(([label, value]) => `${label}: ${value}`),
    '',
    shown ? withoutMarkup(shown) : '',
    ...(enclosures.length > 0 ? ['', `Anlagen: ${enclosures.map(({ name }) => name).join(', ')}`] : []),
  ]
  return { text: text.join('\n'), enclosures }
}

/**
 * An entity not listed here stays as it is written.
 */
const ENTITIES: Readonly<Record<string, string>> = {
  nbsp: ' ',
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  euro: '€',
}

function withoutMarkup({ type, bytes }: Part) {
  const text = bytes.toString()
  if (type !== 'text/html') return text.trim()
  // The order matters: blanks collapse before tags such as „<br>“ become line breaks, or those
  // breaks would be lost. Entities come after the tags, so that a written „&lt;b&gt;“ survives as
  // text.
  return text
    .replace(/<(style|script|head)\b[\s\S]*?<\/\1>/gi, '')
    .replace(/\s+/g, ' ')
    .replace(/<(br|\/p|\/div|\/tr|\/li|\/h\d)\b[^>]*>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(\w+);/g, (all, name: string) => ENTITIES[name] ?? all)
    .replace(/&#(\d+);/g, (_, code: string) => String.fromCodePoint(Number(code)))
    .trim()
}
