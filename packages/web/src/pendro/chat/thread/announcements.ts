interface SeenMessage {
  key: string
  status: string
}

/** The opening of an answer without its marks, short enough to be read out. */
export function firstSentence(text: string, max = 160): string {
  const plain = text
    .replace(/[*_#>|[\]`]+/g, '')
    .replace(/\(https?:[^)]*\)/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  const sentence = /^.*?[.!?…](?=\s|$)/.exec(plain)?.[0] ?? plain
  return sentence.length > max ? `${sentence.slice(0, max - 1).trimEnd()}…` : sentence
}

/** What a screen reader is told: that an answer begins and that it is done, never its single words. */
export function answerAnnouncement(
  previous: SeenMessage | null | undefined,
  message: (SeenMessage & { role: string; text: string }) | null | undefined,
  name: string,
): string | null {
  if (message?.role !== 'assistant') return null
  const wasStreaming = previous?.key === message.key && previous.status === 'streaming'
  if (message.status === 'streaming') return wasStreaming ? null : `${name} schreibt …`
  if (message.status !== 'done' || !wasStreaming) return null
  const sentence = firstSentence(message.text)
  return sentence ? `Antwort fertig: ${sentence}` : 'Antwort fertig.'
}
