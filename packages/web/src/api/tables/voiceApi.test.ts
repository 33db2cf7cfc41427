/*
 * Checks what the voice calls send and how they read an answer, with one spy in place of `fetch`.
 * The spy is shared by the tests, so each sets its own reply first, and `sentBody` reads only the
 * latest request.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { transcribeOptions } from '@/platform/transcribeOptions'
import { voiceApi } from './voiceApi'

const fetch = vi.spyOn(globalThis, 'fetch')
const sentBody = () => fetch.mock.lastCall![1]!.body
/**
 * Settles only when the request's signal aborts, and then with a bare error: the reason has to
 * come from the code under test.
 */
const hang = () =>
  fetch.mockImplementation(
    (_url, init) =>
      new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(new Error()))),
  )

afterEach(() => vi.useRealTimers())

it.each([
  [true, ['audio']],
  [false, ['vocab', 'audio']],
])('with the vocabulary %s sends %j', async (vocab, fields) => {
  transcribeOptions.vocab = vocab
  fetch.mockResolvedValue(Response.json({ text: 'Hallo' }))
  await voiceApi.transcribe(new Blob(['sound']))
  expect([...(sentBody() as FormData).keys()]).toEqual(fields)
})

it('asks for speech without an empty voice, and tells which one spoke', async () => {
  fetch.mockResolvedValue(new Response('sound', { headers: { 'X-Tts-Voice': 'anna', 'X-Tts-Cache': 'hit' } }))
  expect(await voiceApi.tts({ text: 'Hallo', voice: '', format: 'mp3' })).toMatchObject({
    voice: 'anna',
    cached: true,
  })
  expect(JSON.parse(sentBody() as string)).toEqual({ text: 'Hallo', format: 'mp3' })
})

it('tells an abort from speech that never comes', async () => {
  vi.useFakeTimers()
  hang()
  const stopper = new AbortController()
  const codes = [stopper.signal, undefined].map((signal) =>
    voiceApi.tts({ text: 'Hallo' }, signal).catch(({ code }) => code),
  )
  // The abort after 1 ms ends the first call alone; the second has no signal and needs the further
  // 30,000 ms to reach its time limit.
  await vi.advanceTimersByTimeAsync(1)
  stopper.abort()
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await Promise.all(codes)).toEqual(['aborted', 'timeout'])
})
