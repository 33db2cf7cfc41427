/** A piece of running text in an answer. */
export type LitePart =
  | { kind: 'text'; text: string; bold?: true; italic?: true }
  | { kind: 'money'; text: string; bold?: true }
  | { kind: 'cite'; text: string; n: number }
  | { kind: 'code'; text: string }
  | { kind: 'link'; text: string; href: string }

type Emphasis = { bold?: true; italic?: true }

const anyOf = (patterns: RegExp[]) => new RegExp(patterns.map(({ source }) => source).join('|'), 'g')

/** At the same place the earlier one wins. Nothing nests. */
const CONSTRUCT = anyOf([
  /`(?<code>[^`\n]+)`/,
  /\[(?<label>[^\]\n]+)\]\((?<href>(?:https?:\/\/|mailto:)[^\s)]+)\)/,
  /\*\*(?<boldStars>[^*\n]+)\*\*/,
  /__(?<boldLines>[^_\n]+)__/,
  /(?<![\w*])\*(?<italicStar>[^*\s][^*\n]*)\*/,
  /(?<!\w)_(?<italicLine>[^_\n]+)_(?!\w)/,
])

const AMOUNT = String.raw`-?\d+(?:\.\d{3})*(?:,\d{1,2})?`
const MONEY_OR_CITATION = anyOf([
  new RegExp(String.raw`€\s?${AMOUNT}`),
  new RegExp(String.raw`${AMOUNT}\s?(?:€|(?:EUR|Euro)(?![A-Za-zÄÖÜäöüß]))`),
  /\[(?<source>\d{1,2})\](?!\()/,
])

function pushText(parts: LitePart[], text: string, emphasis: Emphasis) {
  if (!text) return
  const last = parts.at(-1)
  if (last?.kind === 'text' && last.bold === emphasis.bold && last.italic === emphasis.italic)
    last.text += text
  else parts.push({ kind: 'text', text, ...emphasis })
}

/** Two units back, since a letter may be a pair of them. */
const followsWord = (text: string, index: number) =>
  /[\p{L}\p{N}]$/u.test(text.slice(Math.max(0, index - 2), index))

/** Adds a run of text, with its amounts and citation marks as parts of their own. */
function pushRun(parts: LitePart[], text: string, emphasis: Emphasis = {}) {
  let taken = 0
  for (const { 0: mark, index, groups } of text.matchAll(MONEY_OR_CITATION)) {
    const source = groups?.source
    if (!source && followsWord(text, index)) continue
    pushText(parts, text.slice(taken, index), emphasis)
    if (source) parts.push({ kind: 'cite', text: mark, n: Number(source) })
    else parts.push({ kind: 'money', text: mark, ...(emphasis.bold && { bold: true }) })
    taken = index + mark.length
  }
  pushText(parts, text.slice(taken), emphasis)
}

export function parseLiteInline(line: string): LitePart[] {
  const parts: LitePart[] = []
  // While an answer streams in, a bold mark waits for its partner: it is not shown meanwhile.
  const pushPlain = (text: string) => pushRun(parts, text.replaceAll('**', ''))

  let taken = 0
  for (const { 0: written, index, groups = {} } of line.matchAll(CONSTRUCT)) {
    pushPlain(line.slice(taken, index))
    taken = index + written.length
    const { code, label, href } = groups
    const bold = groups.boldStars ?? groups.boldLines
    const italic = groups.italicStar ?? groups.italicLine
    if (code) parts.push({ kind: 'code', text: code })
    else if (label && href) parts.push({ kind: 'link', text: label, href })
    else if (bold) pushRun(parts, bold, { bold: true })
    else if (italic) pushRun(parts, italic, { italic: true })
  }
  pushPlain(line.slice(taken))
  return parts
}
