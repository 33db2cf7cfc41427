/*
 * Exercises the model recommendation, the consent gate and abort handling of a local answer, and
 * the cleanup of the preferences after a model is deleted. The workers are faked, while the
 * preferences are module state that carries over from one test to the next.
 */
import { expect, it, vi } from 'vitest'
import { fakeWorkers } from '@/testing/fakeVoiceDevices'
import { deleteLocalModel, generateLocal, localAiPrefs, setLocalAiPrefs } from './localAi'
import { LOCAL_MODELS, recommendLocalModel } from './localModels'

const [{ id }] = LOCAL_MODELS

// Eight gigabytes alone don't earn the largest model: with 4 cores the pick stays Schnell. At 2 GB
// no model fits, and the smallest is named all the same.
it.each([
  [false, 32, 16, undefined],
  [true, 2, 8, 'Blitz'],
  [true, 4, 8, 'Blitz'],
  [true, 6, 8, 'Schnell'],
  [true, 8, 4, 'Schnell'],
  [true, 8, 8, 'Ausgewogen'],
])('with WebGPU %s, %i GB and %i cores recommends %s', (webgpu, ramGb, cores, label) => {
  expect(recommendLocalModel({ webgpu, ramGb, cores })?.label).toBe(label)
})

it('asks nothing after an abort during the download, and keeps the words of an aborted answer', async () => {
  const workers = fakeWorkers()
  vi.stubGlobal('navigator', { gpu: {} })
  await setLocalAiPrefs({ browserModel: id })
  await expect(generateLocal([])).rejects.toMatchObject({ code: 'consent_required' })
  await setLocalAiPrefs({ consented: [id] })

  const [early, late] = [new AbortController(), new AbortController()]
  const unasked = generateLocal([], { signal: early.signal })
  const worker = await workers.asked()
  early.abort()
  // The load completes although its caller has aborted; the answer is then empty and no generate
  // message follows.
  worker.answer({ type: 'done', result: true })
  expect(await unasked).toBe('')

  const partial = generateLocal([], { signal: late.signal })
  worker.answer({ type: 'token', text: 'Beim ' })
  late.abort()
  // The empty result makes the tokens so far the answer, trimmed from `Beim ` to `Beim`.
  worker.answer({ type: 'done', result: '' })
  expect(await partial).toBe('Beim')
  // One load serves both calls, and the early abort sent no interrupt, since listening starts only
  // after the load.
  expect(worker.received.map(({ type }) => type)).toEqual(['load', 'generate', 'interrupt'])
})

it.each([
  ['browser', 'off'],
  ['ollama', 'ollama'],
] as const)('turns the engine %s to %s when the chosen model is deleted', async (engine, left) => {
  await setLocalAiPrefs({ engine, browserModel: id, consented: [id] })
  await deleteLocalModel(id)
  expect(localAiPrefs).toMatchObject({ engine: left, browserModel: '', consented: [] })
})
