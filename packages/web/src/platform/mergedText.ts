/** Adds text on a line of its own. */
export function appendText(text: string, addition: string): string {
  if (!addition) return text
  return text.trim() ? `${text.trim()}\n${addition}` : addition
}

/**
 * What one person wrote into a text, with the lines that others added meanwhile. `known` is what it was before, `tried`
 * what was sent since without an answer: it may have arrived, and is no colleague's. The field takes the result, and
 * `tried` too: where both are too long together, what the user then takes out doesn't come back.
 */
export function mergedText(mine: string, now: string, known: string, tried: string[]): string {
  if ([known, ...tried].every((text) => text === mine)) return now // else it was changed here, and changed back
  const seen = new Set([mine, known, ...tried].flatMap((text) => text.split('\n')).map((line) => line.trim()))
  const added = now.split('\n').filter((line) => !seen.has(line.trim()))
  const merged = appendText(mine, added.join('\n'))
  tried.push(mine, merged)
  return merged
}

/** To be said after a save that was merged. */
export const mergedNote = (what = 'diesen Tag') =>
  `Jemand hat ${what} inzwischen auch geändert. Beides steht jetzt da – bitte kurz prüfen.`
