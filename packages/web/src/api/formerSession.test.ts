/*
 * Checks what becomes of calls that are still under way when the sign-in changes. Calls that need
 * a session must end as aborted, whatever the answer was, and must not sign out the next user; a
 * call without sign-in still gets its answer. Streams are held to the same rule between two
 * events.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { holdNextAnswer } from '@/testing/sessions'
import { apiRequest, fetchBlob, setUnauthorizedHandler } from './client'
import { beginNextSession } from './session'
import { streamEvents } from './stream'

const ABORTED = { status: 401, code: 'aborted' }

/**
 * Takes a function because the body of a Response can be read only once, and one test makes three
 * calls.
 */
function answerWith(respond: () => Response) {
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => respond())
  onTestFinished(() => fetch.mockRestore())
}

it.each([
  ['an answer', () => Response.json({ secret: 1 })],
  ['a refusal of the token', () => new Response(null, { status: 401 })],
  ['a broken line', () => Response.error()],
])('ends %s of a former sign-in as aborted, and signs nobody out', async (_case, respond) => {
  const signOut = vi.fn()
  setUnauthorizedHandler(signOut)
  answerWith(() => {
    // The session changes after the request was sent and before its answer arrives.
    beginNextSession()
    return respond()
  })
  await expect(apiRequest('GET', '/api/today')).rejects.toMatchObject(ABORTED)
  await expect(fetchBlob('/api/file')).rejects.toMatchObject(ABORTED)
  await expect(streamEvents('/api/chat', {}, () => {})).rejects.toMatchObject(ABORTED)
  expect(signOut).not.toHaveBeenCalled()
})

it('delivers the answer of a call that needs no sign-in', async () => {
  const held = holdNextAnswer()
  const health = apiRequest('GET', '/api/health', { auth: false })
  await held.asked
  beginNextSession()
  held.answer({ ok: true })
  expect(await health).toEqual({ ok: true })
})

const twoEventsThenSilence = () =>
  new Response(
    new ReadableStream({
      // Both events arrive in one chunk and the stream is never closed, so only the change of
      // session can end the call.
      start: (stream) => stream.enqueue(new TextEncoder().encode('data: {"n":1}\n\ndata: {"n":2}\n\n')),
    }),
  )

it('stops a running stream with its session', async () => {
  answerWith(twoEventsThenSilence)
  // The listener itself ends the session at the first event; the second, already received, must
  // not reach it.
  const onEvent = vi.fn(beginNextSession)
  await expect(streamEvents('/api/chat', {}, onEvent)).rejects.toMatchObject(ABORTED)
  expect(onEvent).toHaveBeenCalledOnce()
})

it("does not pass off a listener's bug as a broken line", async () => {
  answerWith(twoEventsThenSilence)
  await expect(streamEvents('/api/chat', {}, () => JSON.parse('{'))).rejects.toThrow(SyntaxError)
})
