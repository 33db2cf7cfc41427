/*
 * Checks how `parseInlineMarkdown` splits one line into runs of text with marks. `written`
 * flattens each run to a short string, outermost mark first, so that a table row can hold the
 * whole result.
 */
import { expect, it } from 'vitest'
import { parseInlineMarkdown } from './inlineMarkdown'

/** "bold:Rechnung" for marked text, "bold+italic:Rechnung" for several marks, plain text as it is. */
function written(text: string): string[] {
  return parseInlineMarkdown(text).map((node) =>
    node.marks
      ? `${node.marks.map((mark) => mark.attrs?.href ?? mark.type).join('+')}:${node.text}`
      : (node.text ?? ''),
  )
}

// A target that is neither a web nor a mail address loses its link but keeps its words. They then
// carry the same marks as their neighbours and are joined with them, which is why "siehe Anhang."
// is one run.
it.each([
  ['**Rechnung** ist *offen*', ['bold:Rechnung', ' ist ', 'italic:offen']],
  ['~~alt~~ `neu`', ['strike:alt', ' ', 'code:neu']],
  ['**bis _morgen_ bezahlt**', ['bold:bis ', 'bold+italic:morgen', 'bold: bezahlt']],
  ['**alles __sehr__ wichtig**', ['bold:alles sehr wichtig']],
  ['[Portal](https://example.org/a)', ['https://example.org/a:Portal']],
  ['[Mail](MAILTO:post@example.org)', ['MAILTO:post@example.org:Mail']],
  ['siehe [Anhang](anhang.pdf).', ['siehe Anhang.']],
  ['[hier](javascript:alert)', ['hier']],
  ['datei_name_neu und 3*4*5', ['datei_name_neu und 3*4*5']],
  ['(*so*)', ['(', 'italic:so', ')']],
  ['größe_und_Maß_', ['größe_und_Maß_']],
  ['2 * 3 * 4', ['2 * 3 * 4']],
  ['**offen', ['**offen']],
  ['', []],
])('reads "%s"', (text, nodes) => {
  expect(written(text)).toEqual(nodes)
})
