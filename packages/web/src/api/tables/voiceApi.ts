/*
 * Wraps the server's endpoints for voice status, the list of voices, transcription and speech.
 * JSON answers pass `usableRecord` before a caller sees them, while speech arrives as a blob whose
 * voice and cache state stand in the headers.
 */
import type { ServerVoiceList, SpeechRequest, VoiceStatus } from '@vandrel/shared/wire/voice'
import { transcribeOptions } from '@/platform/transcribeOptions'
import { apiRequest, postForBlob } from '../client'
import { formOf } from '../formOf'
import { post } from '../post'
import { usableRecord } from '../usableAnswer'

/**
 * `canPlayType` answers with an empty string when it can't play a type, so "maybe" is enough for
 * ogg. Without a `document` it falls back to mp3.
 */
export function preferredTtsFormat(): 'ogg' | 'mp3' {
  return globalThis.document?.createElement('audio').canPlayType?.('audio/ogg; codecs=opus') ? 'ogg' : 'mp3'
}

/** The server's ears and voice. */
export const voiceApi = {
  status: (signal?: AbortSignal) =>
    apiRequest<VoiceStatus>('GET', '/api/voice/status', { signal, timeoutMs: 10_000 }).then(usableRecord),
  voices: (signal?: AbortSignal) =>
    apiRequest<ServerVoiceList>('GET', '/api/tts/voices', { signal }).then(usableRecord),
  transcribe(audio: Blob, fileName = 'aufnahme.webm', signal?: AbortSignal) {
    // The field goes along only to switch the vocabulary off: `null` leaves it out.
    const form = formOf({
      vocab: transcribeOptions.vocab ? null : '0',
      audio: new File([audio], fileName, { type: audio.type }),
    })
    const options = { form, signal, timeoutMs: 90_000 }
    return post<{ text: string }>('/api/transcribe', undefined, 'same', options).then(usableRecord)
  },
  /** Gives up after the usual time, so that a request that hangs doesn't block reading aloud for good. */
  async tts({ text, voice, format = preferredTtsFormat() }: SpeechRequest, signal?: AbortSignal) {
    // An empty voice becomes `undefined`, which JSON drops.
    const body = { text, voice: voice || undefined, format }
    const { blob, headers } = await postForBlob('/api/tts', body, { accept: 'audio/*', signal })
    return { blob, voice: headers.get('X-Tts-Voice'), cached: headers.get('X-Tts-Cache') === 'hit' }
  },
}
