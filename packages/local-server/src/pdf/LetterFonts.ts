import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { PDFDocument, PDFFont } from '@cantoo/pdf-lib'
import { create, type Font } from 'fontkit'

/** A stretch of text in one style. */
export interface Run {
  text: string
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strike?: boolean
  /** Its figures stand below those of the line above. */
  tabular?: boolean
}

interface Face {
  font: PDFFont
  signs: Set<number>
}

/** The typeface comes in a file for each script. The first that has a sign draws it. */
const SCRIPTS = ['latin', 'latin-ext', 'vietnamese', 'greek', 'greek-ext', 'cyrillic', 'cyrillic-ext']
const files = createRequire(import.meta.url)
const readFont = (script: string, slant: 'normal' | 'italic') =>
  readFileSync(files.resolve(`@fontsource-variable/inter/files/inter-${script}-wght-${slant}.woff2`))

type Style = Omit<Run, 'text'>

const STYLES: Style[] = [
  {},
  { bold: true },
  { italic: true },
  { bold: true, italic: true },
  { tabular: true },
  { bold: true, tabular: true },
]
const keyOf = ({ bold, italic, tabular }: Style) =>
  `${bold ? 'bold' : ''} ${italic ? 'italic' : tabular ? 'tabular' : ''}`
/** What the typeface lacks, as it is typed without such signs. */
const PLAIN_SIGNS: Partial<Record<string, string>> = {
  '≤': '<=',
  '≥': '>=',
  '≈': 'ca.',
  '≠': '<>',
  '→': '->',
  '←': '<-',
  '⇒': '=>',
  '⌀': 'Ø',
  '∅': 'Ø',
  '☐': '[ ]',
  '☑': '[x]',
  '✓': 'x',
  '✔': 'x',
  '✅': 'x',
  '✗': '-',
  '✘': '-',
  '❌': '-',
  '♂': 'm',
  '♀': 'w',
  '☒': '[x]',
  '□': '[ ]',
  '➔': '->',
  '➢': '->',
  '►': '->',
  '●': '•',
  '○': '•',
  '■': '•',
  '▪': '•',
  '◦': '•',
  '\uF0B7': '•', // as word processors keep the signs of their own list typefaces
  '\uF0A7': '•',
  '\u2010': '-',
  '\u2011': '-',
  '\u2012': '–',
  '\u2015': '–',
  '⅓': ' 1/3',
  '⅔': ' 2/3',
  '‰': 'Promille',
}
/** Soft hyphens, what else stands in pasted text only for screens, and whether an emoji's person is a man or a woman. */
const UNSEEN = /\u200D[♀♂]|[\p{Cf}\uFE0F]/gu
const PICTURE = /[\p{Extended_Pictographic}\p{Emoji_Presentation}]/u
const isBlank = (sign: string) => /\s/.test(sign)
/** "ﬂ" as "fl", "₂" as "2" and "ẵ" as "a", but 10⁹ is not 109. */
const plainOf = (sign: string) =>
  PLAIN_SIGNS[sign] ?? (/[⁰⁴-⁹]/.test(sign) ? '^' : '') + sign.normalize('NFKD').replace(/\p{M}/gu, '')

/** The project's own typeface, of which a PDF gets the signs that it needs. */
export class LetterFonts {
  readonly #faces = new Map<string, Face[]>()
  readonly #widths = new Map<string, number>()

  /** For everything that is written in `texts`. */
  static async embed(pdf: PDFDocument, texts: string): Promise<LetterFonts> {
    const fonts = new LetterFonts()
    const missing = new Set([...texts].map((sign) => sign.codePointAt(0)!))
    for (const script of SCRIPTS) {
      const signs = new Set((create(readFont(script, 'normal')) as Font).characterSet)
      const isNeeded = script === 'latin' || [...missing].some((sign) => signs.has(sign))
      for (const sign of signs) missing.delete(sign)
      if (isNeeded) await fonts.#add(pdf, script, signs)
    }
    return fonts
  }

  async #add(pdf: PDFDocument, script: string, signs: Set<number>) {
    for (const style of STYLES) {
      const weight = { wght: style.bold ? 700 : 400 }
      const weighted = { create: (file: Uint8Array) => (create(file) as Font).getVariation(weight) }
      pdf.registerFontkit(weighted)
      const file = readFont(script, style.italic ? 'italic' : 'normal')
      const font = await pdf.embedFont(file, { subset: true, features: { tnum: !!style.tabular } })
      this.#faces.set(keyOf(style), [...(this.#faces.get(keyOf(style)) ?? []), { font, signs }])
    }
  }

  /**
   * The text in stretches of one font each. A sign that no font has loses its accent, or becomes a question mark: only an
   * emoji is left out, since people would read “Bis bald?” in its place.
   */
  stretches({ text, ...style }: Run): { text: string; font: PDFFont }[] {
    const faces = this.#faces.get(keyOf(style))!
    const faceOf = (sign: string) =>
      faces.find(({ signs }) => [...sign].every((part) => signs.has(part.codePointAt(0)!)))
    const stretches: { text: string; font: PDFFont }[] = []
    for (const written of text.normalize('NFC').replace(UNSEEN, '')) {
      const instead = PICTURE.test(written) ? '' : '?'
      const sign = [isBlank(written) ? ' ' : written, plainOf(written), instead].find(faceOf)!
      const { font } = faceOf(sign)!
      const last = stretches.at(-1)
      if (last?.font === font) last.text += sign
      else stretches.push({ text: sign, font })
    }
    return stretches
  }

  widthOf(run: Run, size: number): number {
    const key = `${keyOf(run)} ${run.text}`
    const known = this.#widths.get(key)
    const width =
      known ??
      this.stretches(run).reduce((sum, { text, font }) => sum + font.widthOfTextAtSize(text, 1000), 0) / 1000
    if (known === undefined) this.#widths.set(key, width)
    return width * size
  }
}
