import type { RichTextMark, RichTextNode } from '@vandrel/shared'
import { canonicalJson } from './compare'

/** What a comment marks in a block. `from` counts the characters of the block's texts. */
interface CommentPlace {
  mark: RichTextMark
  from: number
  quote: string
}

const isComment = ({ type }: RichTextMark) => type === 'comment'

/** Changes the texts of a block, each of which may become several. */
function mapTexts(block: RichTextNode, change: (text: RichTextNode, from: number) => RichTextNode[]) {
  let next = 0
  const visit = (node: RichTextNode): RichTextNode[] => {
    if (node.text === undefined)
      return [node.content ? { ...node, content: node.content.flatMap(visit) } : node]
    const from = next
    next += node.text.length
    return change(node, from)
  }
  return visit(block)[0]!
}

function readBlock(block: RichTextNode) {
  const places: CommentPlace[] = []
  let words = ''
  mapTexts(block, (node, from) => {
    const quote = node.text!
    words += quote
    for (const mark of node.marks?.filter(isComment) ?? []) {
      const last = places.findLast((place) => place.mark.attrs?.id === mark.attrs?.id)
      if (last && last.from + last.quote.length === from) last.quote += quote
      else places.push({ mark, from, quote })
    }
    return []
  })
  return { words, places }
}

const withPlace = (block: RichTextNode, { mark, from, quote }: CommentPlace) =>
  mapTexts(block, (node, begin) => {
    const text = node.text!
    const [start, end] = [from, from + quote.length].map((at) =>
      Math.min(Math.max(at - begin, 0), text.length),
    )
    return [
      { ...node, text: text.slice(0, start) },
      { ...node, text: text.slice(start, end), marks: [...(node.marks ?? []), mark] },
      { ...node, text: text.slice(end) },
    ].filter((piece) => piece.text)
  })

/** The pieces of a text without the comments in it, which also cut it into more of them. */
export const withoutComments = (pieces: RichTextNode[]): RichTextNode[] =>
  pieces.reduce<RichTextNode[]>((joined, { marks, ...piece }) => {
    const [last, others] = [joined.at(-1), (marks ?? []).filter((mark) => !isComment(mark))]
    if (piece.text && last?.text && canonicalJson(last.marks) === canonicalJson(others))
      last.text += piece.text
    else joined.push({ ...piece, marks: others })
    return joined
  }, [])

/**
 * Marks in merged blocks what either side has commented on: where it stood, or else where the same words stand now. Far
 * away, only a paragraph that `wasMoved` as a whole is the same one.
 */
export function withCommentsOf(
  merged: readonly RichTextNode[],
  sides: readonly RichTextNode[],
  wasMoved = false,
): RichTextNode[] {
  const blocks = [...merged]
  const present = new Set(
    blocks.flatMap((block) => readBlock(block).places).map(({ mark }) => mark.attrs?.id),
  )
  for (const { words, places } of sides.map(readBlock)) {
    for (const place of places.filter(({ mark }) => !present.has(mark.attrs?.id))) {
      const texts = blocks.map((block) => readBlock(block).words)
      const same = texts.indexOf(words)
      const at = same < 0 && !wasMoved ? texts.findIndex((text) => text.includes(place.quote)) : same
      if (at < 0) continue
      const from = same < 0 ? texts[at]!.indexOf(place.quote) : place.from
      blocks[at] = withPlace(blocks[at]!, { ...place, from })
    }
  }
  return blocks
}
