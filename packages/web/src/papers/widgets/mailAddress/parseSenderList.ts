/** The senders in a text that somebody typed: addresses or @domains, each once. */
export const parseSenderList = (text: string): string[] => [
  ...new Set(
    text
      .toLowerCase()
      .split(/[\s,;]+/)
      .filter(Boolean),
  ),
]
