/** Words with the points and hyphens that belong to them, and signs that stand between two figures. */
const NO_PART_OF_A_FIGURE = /\p{L}+\.?(?:-\p{L}+\.?)*|[/*×:]/u
/** "500,-" for a round sum. */
export const NO_CENTS = /,[-–—]+$/
/** "7½" is more than 7. */
const FRACTION = /[¼-¾⅐-⅞]/
const DAY = /^\d{1,2}\.\d{1,2}\.$/

/**
 * The digits, separators and sign of the one figure in a text: "12" of "ca. 12 m", "12,50" of "12,50 €/Std.".
 * Empty when there is none, or several: "2 x 5 m" says something else than 25, and "12.03." is a day.
 */
export function writtenFigure(text: string): string {
  if (FRACTION.test(text)) return ''
  const parts = text
    .replaceAll('\u2212', '-')
    .replace(/m[23]\b/gi, 'm') // square and cubic metres
    .split(NO_PART_OF_A_FIGURE)
    .map((part) => part.replace(/[^\d,.-]/g, ''))
  const index = parts.findIndex(hasDigit)
  const figure = parts[index]
  if (!figure || DAY.test(figure) || parts.slice(index + 1).some(hasDigit)) return ''

  const sign = parts[index - 1] === '-' ? '-' : '' // "-EUR 50"
  return sign + figure.replace(/[.,]+$/, '') // the end of a sentence
}

const hasDigit = (text: string) => /\d/.test(text)
