/*
 * Runs the handlers of both model workers in the test's own thread, with a fake runtime and a list
 * that takes the place of posted messages. What the mocked pipeline function returns serves as the
 * loaded model, so each test decides how a load goes and what the model does. The expected lists
 * also fix the order of the answers, across requests that run at the same time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { lateAnswer } from '@/testing/lateAnswer'
import type { Runtime } from './runtime'
import { speechRecognition } from './speechRecognition'
import { textGeneration } from './textGeneration'

/**
 * Keeps its options, so that a fake model can hand over text through the callback as the runtime
 * would.
 */
class TextStreamer {
  constructor(
    _tokenizer: unknown,
    readonly options: { callback_function: (text: string) => void },
  ) {}
}
class InterruptableStoppingCriteria {
  isInterrupted = false
  interrupt = () => void (this.isInterrupted = true)
}

const pipeline = vi.fn()
const openRuntime = async () =>
  ({ pipeline, TextStreamer, InterruptableStoppingCriteria }) as unknown as Runtime
let answers: object[]
const post = (answer: object) => void answers.push(answer)

beforeEach(() => {
  answers = []
  pipeline.mockReset()
})
afterEach(() => vi.unstubAllGlobals())

it('loads a speech model with its first use, and sums up the progress of its files', async () => {
  pipeline.mockImplementation(async (_task, _model, { progress_callback: report }) => {
    report({ status: 'initiate', file: 'a' })
    report({ status: 'progress', file: 'a', loaded: 10, total: 100 })
    report({ status: 'progress', file: 'b', loaded: 300, total: 300 })
    report({ status: 'progress', file: 'a', loaded: 100, total: 100 })
    // Blanks at the edges and a segment without text: joined and trimmed, they give "Leim
    // bestellen".
    return async () => [{ text: ' Leim' }, { text: 'bestellen ' }, {}]
  })
  const handle = speechRecognition(openRuntime, post)
  await Promise.all([
    handle({ id: 1, type: 'recognize', model: 'm', audio: new Float32Array() }),
    handle({ id: 2, type: 'load', model: 'm' }),
  ])
  // 10 of 100 bytes make 10, then 310 of 400 make 77.5, rounded to 78, and 400 of 400 are held at
  // 99. They go to request 1, which began the shared load. Request 2 is done first, as it has
  // nothing to recognize.
  expect(answers).toEqual([
    ...[10, 78, 99].map((percent) => ({ id: 1, type: 'progress', percent })),
    { id: 2, type: 'done', result: true },
    { id: 1, type: 'done', result: 'Leim bestellen' },
  ])
})

it('falls back from the graphics processor, and tries a failed load again', async () => {
  vi.stubGlobal('navigator', { gpu: { requestAdapter: async () => ({}) } })
  // The first failure meets the graphics processor and the second WebAssembly, so request 1
  // reports the second message. Request 2 begins again with the graphics processor and succeeds
  // there.
  pipeline.mockRejectedValueOnce(new Error('no operator')).mockRejectedValueOnce(new Error('Failed to fetch'))
  const handle = speechRecognition(openRuntime, post)
  await handle({ id: 1, type: 'load', model: 'm' })
  await handle({ id: 2, type: 'load', model: 'm' })
  expect(pipeline.mock.calls.map(([, , { device }]) => device)).toEqual(['webgpu', undefined, 'webgpu'])
  expect(answers).toEqual([
    { id: 1, type: 'error', message: 'Failed to fetch' },
    { id: 2, type: 'done', result: true },
  ])
})

it('keeps an interrupt that comes while the language model loads, for that answer alone', async () => {
  const loaded = lateAnswer<unknown>()
  pipeline.mockReturnValue(loaded.promise)
  const handle = textGeneration(openRuntime, post)
  const ask = (id: number) =>
    handle({ id, type: 'generate', model: 'm', dtype: 'q4f16', messages: [], maxTokens: 9 })

  const first = ask(1)
  // Arrives while the load is pending, so answer 1 comes out empty and the model isn't run for it.
  await handle({ type: 'interrupt' })
  loaded.give(
    async (
      _turns: unknown,
      options: { streamer: TextStreamer; stopping_criteria: InterruptableStoppingCriteria },
    ) => {
      for (const word of ['Beim ', 'Ablegen']) {
        if (!options.stopping_criteria.isInterrupted) options.streamer.options.callback_function(word)
        // Sets the criterion of the running answer after "Beim ", so "Ablegen" is left out and the
        // result is trimmed to "Beim".
        await handle({ type: 'interrupt' })
      }
    },
  )
  await first
  await ask(2)
  expect(answers).toEqual([
    { id: 1, type: 'done', result: '' },
    { id: 2, type: 'token', text: 'Beim ' },
    { id: 2, type: 'done', result: 'Beim' },
  ])
})
