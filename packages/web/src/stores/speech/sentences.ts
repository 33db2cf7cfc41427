import { GERMAN_MONTHS } from '@vandrel/shared'

/** In "15. März" the full stop belongs to the day: it neither counts an item of a list nor ends a sentence. */
const MONTH_FOLLOWS = `\\s+(?:${GERMAN_MONTHS.join('|')})\\b`

/** What is written for the eye only, and what takes its place; in this order. */
const UNSPOKEN: [RegExp, string][] = [
  [/```[\s\S]*?(?:```|$)/g, ' '], // code
  [/^[^\S\n]*\|.*$/gm, ' '], // table rows
  [/^[^\S\n]*Weiter:.*$/gim, ' '], // follow-up questions
  [/!\[[^\]]*\]\([^)]*\)/g, ' '], // images
  [/\[([^\]]*)\]\([^)]*\)/g, '$1'], // links
  [/\[\d{1,3}\]/g, ''], // citations
  [/https?:\/\/\S*/g, ' '],
  [/^[^\S\n]{0,3}#{1,6}[^\S\n]*/gm, ''], // heading marks
  [new RegExp(`^[^\\S\\n]*(?:[-*+•]|\\d+\\.(?!${MONTH_FOLLOWS}))[^\\S\\n]+`, 'gm'), ''], // list marks
  [/[*_`>~]+/g, ''],
  [/[\u{1F300}-\u{1FAFF}\u2600-\u27BF]|\uFE0F/gu, ''], // pictographs
  [/[ \t]+/g, ' '],
  [/ ?\n ?/g, '\n'],
]

const SENTENCE_END = new RegExp(
  `(?!(?<=\\b\\d{1,2})\\.${MONTH_FOLLOWS})[.!?…:;](?=\\s+["„»(]?[A-ZÄÖÜ\\d])|\\n+`,
  'g',
)
const ABBREVIATION = /\b(?:z|B|Nr|ca|bzw|ggf|inkl|zzgl|vgl|Dr|St|Abs|S|usw|evtl|Str|Tel|Mio|Mrd)\.$/
/** A pause nearer to the start than this would leave a scrap of a chunk. */
const EARLIEST_PAUSE = 0.4

export const speakableText = (text?: string | null) =>
  UNSPOKEN.reduce((rest, [pattern, spoken]) => rest.replace(pattern, spoken), text ?? '').trim()

/** The positions right after each sentence, searched from `from` on. */
export function sentenceEnds(text: string, from = 0): number[] {
  return [...text.slice(from).matchAll(SENTENCE_END)]
    .map((match) => from + match.index + match[0].length)
    .filter((end) => !ABBREVIATION.test(text.slice(Math.max(0, end - 5), end)))
}

/** The position after the last whole sentence; -1 when there is none. */
export const sentenceEnd = (text: string, from = 0) => sentenceEnds(text, from).at(-1) ?? -1

/** Where a sentence that is too long is cut: at a pause, else between two words, else anywhere. */
function cutWithin(start: string): number {
  const pause = Math.max(...[', ', '; ', ' – '].map((mark) => start.lastIndexOf(mark)))
  if (pause > start.length * EARLIEST_PAUSE) return pause + 1
  const space = start.lastIndexOf(' ')
  return space > 0 ? space : start.length
}

function chunksOf(sentence: string, max: number): string[] {
  const chunks: string[] = []
  let rest = sentence.replace(/\s+/g, ' ').trim()
  while (rest.length > max) {
    const cut = cutWithin(rest.slice(0, max))
    chunks.push(rest.slice(0, cut).trim())
    rest = rest.slice(cut).trim()
  }
  return rest ? [...chunks, rest] : chunks
}

/** Short chunks, so that the first sound comes soon. */
export function splitForSpeech(text: string | null | undefined, max = 220): string[] {
  const plain = speakableText(text)
  const ends = [...sentenceEnds(plain), plain.length]
  return ends.flatMap((end, index) => chunksOf(plain.slice(ends[index - 1] ?? 0, end), max))
}

/** Few requests instead of one for every sentence. */
export function batchForServer(chunks: readonly string[], max = 600): string[] {
  const batches: string[] = []
  for (const chunk of chunks) {
    const last = batches.at(-1)
    if (last !== undefined && last.length + 1 + chunk.length <= max) batches.splice(-1, 1, `${last} ${chunk}`)
    else batches.push(chunk)
  }
  return batches
}
