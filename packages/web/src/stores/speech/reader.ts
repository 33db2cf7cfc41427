import { speak, stopSpeaking, type SpeakOptions } from './queue'
import { sentenceEnd, speakableText } from './sentences'

/** A shorter sentence waits for the next one, or the voice would stutter. */
const SHORTEST_PIECE = 25

/** Reads an answer aloud while it grows. Every call is given the whole text so far. */
export function createSpeechReader(options: SpeakOptions = {}) {
  let spoken = ''
  let isFinished = false
  stopSpeaking()

  function feed(text: string, isFinal: boolean) {
    if (isFinished) return
    isFinished = isFinal
    const plain = speakableText(text)
    if (!plain.startsWith(spoken)) spoken = '' // the answer was rewritten

    const from = spoken.length
    const end = isFinal ? plain.length : sentenceEnd(plain, from)
    if (end <= from || (!isFinal && from > 0 && end - from < SHORTEST_PIECE)) return
    void speak(plain.slice(from, end), { ...options, onEnd: undefined })
    spoken = plain.slice(0, end).trimEnd() // a line that turns out to be unspoken takes its break along
  }

  return {
    push: (text: string) => feed(text, false),
    finish: (text: string) => feed(text, true),
    stop() {
      isFinished = true
      stopSpeaking()
    },
  }
}
