import { isApiError } from '@/api/errors'
import { voiceApi } from '@/api/tables/voiceApi'
import { reportUnless } from '@/platform/failures'
import { voicePrefs } from './voicePrefs'
import { speakOnDevice, type VoiceOptions } from './deviceVoice'
import { batchForServer, splitForSpeech } from './sentences'

const BLOCK_MS = 600_000

let blockedUntil = 0

/** After the server has failed, it is left alone for a while: every answer would begin with a wait. */
export const isServerVoiceBlocked = () => Date.now() < blockedUntil

/** Completes at the end of the sound or when `signal` aborts; fails when the device won't play it. */
export function playSpeechAudio(audio: Blob, rate: number, signal: AbortSignal): Promise<void> {
  if (signal.aborted) return Promise.resolve()
  const url = URL.createObjectURL(audio)
  const player = Object.assign(new Audio(url), { playbackRate: rate })
  const pause = () => player.pause()
  signal.addEventListener('abort', pause)

  return new Promise<void>((resolve, reject) => {
    player.onended = () => resolve()
    player.onpause = () => signal.aborted && resolve()
    player.onerror = () => reject(new Error('Die Stimme lässt sich nicht abspielen.'))
    player.play().catch(reject)
  }).finally(() => {
    signal.removeEventListener('abort', pause)
    URL.revokeObjectURL(url)
  })
}

/** Fetches one batch ahead of the one that plays. What the server can't speak, the device's voice takes over. */
export async function speakOnServer(chunks: readonly string[], options: VoiceOptions, signal: AbortSignal) {
  const { rate = voicePrefs.rate, voice = voicePrefs.serverVoice } = options
  const batches = batchForServer(chunks)
  // In short pieces again: some browsers fall silent in the middle of a long one, and never tell its end.
  const takeOverFrom = (index: number) =>
    speakOnDevice(
      batches.slice(index).flatMap((batch) => splitForSpeech(batch)),
      { rate },
      signal,
    )
  const ask = (text: string | undefined) =>
    text === undefined
      ? undefined
      : voiceApi.tts({ text, voice }, signal).catch((failure: unknown) => ({ failure }))

  for (let index = 0, coming = ask(batches[0]); coming; index++) {
    const answer = await coming
    if (signal.aborted) return
    if ('failure' in answer) {
      const { failure } = answer
      reportUnless(failure, isApiError)
      if (isApiError(failure) && (failure.status === 0 || failure.status >= 500)) {
        blockedUntil = Date.now() + BLOCK_MS
      }
      return takeOverFrom(index)
    }
    coming = ask(batches[index + 1])
    try {
      await playSpeechAudio(answer.blob, rate, signal)
    } catch {
      return takeOverFrom(index) // a format that the device doesn't know, or its rule against sound unasked
    }
  }
}
