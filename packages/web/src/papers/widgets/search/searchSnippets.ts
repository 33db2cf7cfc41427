export interface SnippetSegment {
  text: string
  mark: boolean
}

const LAST_CODE_POINT = 0x10ffff
const NAMED_ENTITIES = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', '\u00a0'],
])

export const decodeEntities = (text: string) =>
  text.replace(/&(#\d+|#x[\da-f]+|[a-z]+);/gi, (reference, name: string) => {
    if (!name.startsWith('#')) return NAMED_ENTITIES.get(name.toLowerCase()) ?? reference
    const code = Number(`0${name.slice(1)}`) // "0x41" reads as hexadecimal, "065" as decimal
    return code >= 1 && code <= LAST_CODE_POINT ? String.fromCodePoint(code) : reference
  })

/** A document's snippet in plain and found parts. They are texts, and never shown as markup. */
export function markSegments(snippet: string | null | undefined): SnippetSegment[] {
  const segments: SnippetSegment[] = []
  let mark = false
  for (const piece of (snippet ?? '').split(/(<\/?mark>)/i)) {
    if (/^<\/?mark>$/i.test(piece)) mark = piece[1] !== '/'
    else if (piece) segments.push({ text: decodeEntities(piece), mark })
  }
  return segments
}

/** The same for a note, whose snippet has its matches between "<<" and ">>". */
export const noteSegments = (snippet: string | null | undefined): SnippetSegment[] =>
  (snippet ?? '')
    .split(/<<|>>/)
    .map((text, index) => ({ text, mark: index % 2 === 1 }))
    .filter(({ text }) => text)
