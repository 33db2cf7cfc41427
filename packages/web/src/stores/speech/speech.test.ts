/*
 * Runs the speech queue, the growing-answer reader and both voices against stubs of the browser's
 * speech and audio, on a fake clock. Utterances gather in `said` and end only when a test calls
 * their handlers or the silence check gives up on them. `play` decides whether the server's sound
 * can be heard, and `tts` what the server answers. Queue and server block are module state, so
 * they outlive a single test unless it clears them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { voiceApi } from '@/api/tables/voiceApi'
import { createSpeechReader, isSpeaking, speak, speechState, stopSpeaking } from '.'

type Utterance = { text: string; onend: () => void; onerror: () => void }

const tts = vi.spyOn(voiceApi, 'tts')
/**
 * Advancing by zero lets pending promise steps run without reaching the one-second silence check.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)
let said: Utterance[]
let play: () => Promise<void>

/**
 * Ends the newest utterance again and again until the queue is silent, then returns the texts said
 * since the last call and empties `said`.
 */
async function hearToTheEnd() {
  await settled()
  while (isSpeaking()) {
    said.at(-1)?.onend()
    await settled()
  }
  return said.splice(0).map(({ text }) => text)
}

beforeEach(() => {
  vi.useFakeTimers()
  said = []
  play = async () => {}
  tts.mockReset().mockResolvedValue({ blob: new Blob(['sound']), voice: null, cached: false })
  // Has no `speaking` or `pending`, so the silence check finds undefined instead of false and ends
  // nothing by itself.
  vi.stubGlobal('speechSynthesis', {
    speak: (one: Utterance) => said.push(one),
    cancel() {},
    getVoices: () => [],
  })
  vi.stubGlobal(
    'SpeechSynthesisUtterance',
    class {
      constructor(readonly text: string) {}
    },
  )
  vi.stubGlobal(
    'Audio',
    class {
      onended = () => {}
      pause() {}
      /**
       * Looks up the outer `play` at each call, so a test can swap it, and reads `onended` only
       * after the player has set it.
       */
      play = () => play().then(() => this.onended())
    },
  )
})
afterEach(() => {
  stopSpeaking()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('speaks texts in turn, and goes on after a sentence that failed', async () => {
  const onEnd = vi.fn()
  void speak('Eins. Zwei.', { onEnd })
  void speak('Drei.', { onEnd })
  await settled()
  said[0]!.onerror()
  expect(await hearToTheEnd()).toEqual(['Eins.', 'Zwei.', 'Drei.'])
  // A table leaves no chunks, so this text never enters the queue, yet its `onEnd` makes the third
  // call.
  await speak('| nur | Tabelle |', { onEnd })
  expect(onEnd).toHaveBeenCalledTimes(3)
})

it('ends a text that the browser never begins to say, without a word about it', async () => {
  vi.useFakeTimers()
  // Both must be exactly false for the silence check to resolve the utterance after 1000 ms.
  Object.assign(speechSynthesis, { speaking: false, pending: false })
  const spoken = speak('Drei Fristen laufen heute ab.')
  await vi.advanceTimersByTimeAsync(2000)
  await spoken
  expect(said).toHaveLength(1)
})

it('ends every text once when stopped, and a late end leaves the next text alone', async () => {
  const onEnd = vi.fn()
  const both = Promise.all([speak('Eins. Zwei.', { onEnd }), speak('Drei.', { onEnd })])
  await settled()
  stopSpeaking()
  expect(await both).toEqual([false, false])
  void speak('Neu.')
  // The stubbed `cancel` ends nothing, so the stopped run still waits here. When it wakes, it must
  // find 'Neu.' at the head and leave it there.
  said[0]!.onend()
  await settled()
  expect(speechState).toEqual({ speaking: true, engine: 'device' })
  expect(await hearToTheEnd()).toEqual(['Eins.', 'Neu.'])
  expect(onEnd).toHaveBeenCalledTimes(2)
})

it('reads a growing answer: the first sentence at once, short ones later, a rewritten one anew', async () => {
  const reader = createSpeechReader()
  reader.push('Hallo. Es')
  // "Es geht." would add only 9 characters, fewer than the 25 a later piece needs, so it waits.
  reader.push('Hallo. Es geht. Und')
  expect(await hearToTheEnd()).toEqual(['Hallo.'])
  // The new text doesn't begin with 'Hallo.', so reading restarts from zero; the push after it
  // comes too late.
  reader.finish('Anders. Ganz anders')
  reader.push('Anders. Ganz anders. Und noch ein viel zu später Satz. Ja')
  expect(await hearToTheEnd()).toEqual(['Anders.', 'Ganz anders'])
})

it('says nothing twice when the last line of a growing answer turns out to be for the eye only', async () => {
  const reader = createSpeechReader()
  // The cut falls behind the line break, but the reader remembers the text without it. Once the
  // "Weiter:" line is dropped, the text still begins with what was spoken.
  reader.push('Zwei Rechnungen sind offen. Eine ist fällig.\nWei')
  reader.push('Zwei Rechnungen sind offen. Eine ist fällig.\nWeiter: Welche?')
  reader.finish('Zwei Rechnungen sind offen. Eine ist fällig.\nWeiter: Welche?')
  expect(await hearToTheEnd()).toEqual(['Zwei Rechnungen sind offen.', 'Eine ist fällig.'])
})

// The 503 has to come last: its block outlives the test, while the clock goes back to real time.
it.each([
  ['refuses the text', () => tts.mockRejectedValueOnce(new ApiError(400, 'invalid', '')), 'server'],
  ['is not played', () => (play = () => Promise.reject(new DOMException('', 'NotAllowedError'))), 'server'],
  ['is away', () => tts.mockRejectedValueOnce(new ApiError(503, 'away', '')), 'device'],
])('lets the device take over when the server %s', async (_case, arrange, nextEngine) => {
  arrange()
  void speak('Eins. Zwei.', { engine: 'server' })
  expect(await hearToTheEnd()).toEqual(['Eins.', 'Zwei.'])

  tts.mockClear()
  void speak('Drei.', { engine: 'server' })
  await hearToTheEnd()
  // Tells whether the server was asked at all, not who spoke in the end: with playback refused,
  // the device says 'Drei.' after a request.
  expect(tts.mock.calls.length > 0 ? 'server' : 'device').toBe(nextEngine)

  play = async () => {}
  // Exactly the length of the block, which ends at that very millisecond because the comparison is
  // strict.
  vi.advanceTimersByTime(600_000)
  await speak('Vier.', { engine: 'server' })
  expect(tts).toHaveBeenLastCalledWith({ text: 'Vier.', voice: '' }, expect.anything())
})
