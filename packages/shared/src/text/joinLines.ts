/** One line per text: breaks inside a text become blanks, empty texts are left out. */
export function joinLines(texts: readonly string[]): string {
  return texts
    .map((text) => text.replace(/[\r\n]+/g, ' ').trim())
    .filter(Boolean)
    .join('\n')
}
