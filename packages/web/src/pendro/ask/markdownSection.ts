/*
 * Turns Markdown text into Vue nodes: the parser yields blocks, each block draws its parts, and
 * the parts become text, marks, links or buttons. The text is parsed anew on each render, and
 * nothing is kept in between. A press on a source button goes back through the callback handed
 * down from setup and leaves as the cite event. Words are passed on as string children, so tags
 * within them show as text.
 */
import { defineComponent, h, type VNodeChild } from 'vue'
import MentionText from '@/mentions/MentionText.vue'
import { parseMarkdownLite, safeLinkHref, type LiteBlock, type LitePart } from './markdownLite'

type Cite = (n: number) => void

/**
 * Nests from the inside out: words both bold and italic become a strong around an em around the
 * text. Only text that holds "@[" goes through MentionText, the rest stays a bare string.
 */
function drawText({ text, bold, italic }: Extract<LitePart, { kind: 'text' }>): VNodeChild {
  const plain = text.includes('@[') ? h(MentionText, { text }) : text
  const slanted = italic ? h('em', [plain]) : plain
  return bold ? h('strong', [slanted]) : slanted
}

function drawPart(part: LitePart, cite: Cite): VNodeChild {
  switch (part.kind) {
    case 'text':
      return drawText(part)
    case 'money':
      return h('mark', { class: ['md-money', { 'is-bold': part.bold }] }, part.text)
    case 'code':
      return h('code', { class: 'md-code' }, part.text)
    case 'cite': {
      const button = { type: 'button', class: 'md-cite', 'aria-label': `Quelle ${part.n} ansehen` }
      return h('button', { ...button, onClick: () => cite(part.n) }, part.n)
    }
    case 'link': {
      const href = safeLinkHref(part.href)
      // An address that safeLinkHref turns down leaves just the words, without a link.
      if (!href) return part.text
      return h('a', { class: 'md-link link', href, target: '_blank', rel: 'noopener noreferrer' }, part.text)
    }
  }
}

function drawBlock(block: LiteBlock, cite: Cite): VNodeChild {
  const draw = (parts: LitePart[]) => parts.map((part) => drawPart(part, cite))
  const drawEach = (tag: string, entries: LitePart[][]) => entries.map((parts) => h(tag, draw(parts)))

  switch (block.kind) {
    case 'p':
      // The break goes before every line but the first, so the lines a and b give a, br, b with
      // none at the end.
      return h(
        'p',
        block.lines.flatMap((line, index) => (index > 0 ? [h('br'), ...draw(line)] : draw(line))),
      )
    case 'h':
      return h('h3', { class: `md-h${block.level}` }, draw(block.content))
    case 'ul':
      return h('ul', drawEach('li', block.items))
    case 'ol':
      return h('ol', { start: block.start }, drawEach('li', block.items))
    case 'quote':
      return h('blockquote', drawEach('p', block.lines))
    case 'code':
      return h('pre', h('code', block.text))
    case 'table': {
      // Head and body cells share this. Without a scope the attribute is left out, and the
      // alignment is looked up by the column's index, so it holds for the head as well.
      const drawRow = (cells: LitePart[][], tag: string, scope?: string) =>
        h(
          'tr',
          cells.map((cell, column) =>
            h(tag, { scope, class: { 'is-num': block.align[column] === 'right' } }, draw(cell)),
          ),
        )
      const rows = block.rows.map((row) => drawRow(row, 'td'))
      const table = h('table', [h('thead', drawRow(block.head, 'th', 'col')), h('tbody', rows)])
      return h('div', { class: 'md-table', role: 'region', 'aria-label': 'Tabelle', tabindex: 0 }, table)
    }
  }
}

/** One section of an answer. Drawn by functions, as a template would put blanks between the parts of a line. */
export default defineComponent({
  name: 'MarkdownSection',
  props: { text: { type: String, required: true } },
  emits: { cite: (n: number) => Number.isInteger(n) },
  setup(props, { emit }) {
    const cite: Cite = (n) => emit('cite', n)
    // Reading props.text inside the render function is what makes Vue draw anew when the text
    // changes. Read in setup, it would stay at its first value.
    return () => parseMarkdownLite(props.text).map((block) => drawBlock(block, cite))
  },
})
