/** The first characters of a text, never half of one that takes two places. */
export function cutText(text: string, length: number): string {
  const splitsPair =
    /[\uD800-\uDBFF]/.test(text.charAt(length - 1)) && /[\uDC00-\uDFFF]/.test(text.charAt(length))
  return text.slice(0, splitsPair ? length - 1 : length)
}

/** Trims a text that is to be sent, and cuts it to a limit with "…" at its end. */
export function clipText(text: string, max: number): string {
  const trimmed = text.trim()
  return trimmed.length > max ? `${cutText(trimmed, max - 1).trimEnd()}…` : trimmed
}

/** Without halves of characters, which can't be encoded. */
export function dropLoneSurrogates(text: string): string {
  return text.replace(/\p{Surrogate}/gu, '') // with the u flag a whole pair is one character and no surrogate
}
