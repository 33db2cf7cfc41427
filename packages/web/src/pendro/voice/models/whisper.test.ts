/*
 * Checks consent, download and deletion of the speech models, with fake workers and, where files
 * matter, a fake cache. The worker client, the shelf and the preferences live as long as their
 * modules, so the tests share them and each starts by deleting both models. A test plays the
 * worker's part: it waits until one has been asked, then answers or crashes it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { voicePrefs } from '@/stores/speech/voicePrefs'
import { fakeCaches } from '@/testing/fakeCaches'
import { fakeWorkers } from '@/testing/fakeVoiceDevices'
import { MODEL_CACHE } from './modelCache'
import {
  deleteWhisper,
  downloadWhisper,
  refreshWhisperState,
  WHISPER_MODELS,
  whisperStateOf,
} from './whisper'

const [{ id: base }, { id: small }] = WHISPER_MODELS
/**
 * Turns a failure into its message, so that Promise.all waits for both downloads and the texts can
 * be compared.
 */
const download = (id: string) => downloadWhisper(id, { consent: true }).catch(({ message }) => message)
const statuses = () => [base, small].map((id) => whisperStateOf(id).status)

beforeEach(async () => {
  await deleteWhisper(base)
  await deleteWhisper(small)
})

it('downloads only with consent, and once for two callers', async () => {
  const workers = fakeWorkers()
  await expect(downloadWhisper(base)).rejects.toMatchObject({ code: 'consent_required' })
  const both = Promise.all([download(base), download(base)])
  const worker = await workers.asked()
  worker.answer({ type: 'progress', percent: 40 })
  // A refresh in the middle of a download must leave its state and progress alone.
  await refreshWhisperState()
  expect(whisperStateOf(base)).toMatchObject({ status: 'loading', progress: 40 })
  worker.answer({ type: 'done', result: true })
  await both
  expect(whisperStateOf(base)).toMatchObject({ status: 'ready', progress: 100 })
  expect(worker.received).toHaveLength(1)
})

it('keeps the consent through a crash, and tries again in a new worker', async () => {
  const workers = fakeWorkers()
  const crashed = download(base)
  ;(await workers.asked()).onerror!({ preventDefault() {} })
  expect(await crashed).toBe('Die Spracherkennung ist abgestürzt.')
  expect(voicePrefs.consented).toEqual([base])

  const failed = download(base)
  ;(await workers.asked()).answer({ type: 'error', message: 'Failed to fetch' })
  await failed
  expect(whisperStateOf(base)).toMatchObject({ status: 'error', error: expect.stringMatching(/Dein Netz/) })
  // The crash ended the first worker. An error answer alone would have left it running.
  expect(workers.started).toHaveLength(2)
})

it('ends every download when one model is deleted', async () => {
  const workers = fakeWorkers()
  const both = Promise.all([download(base), download(small)])
  await workers.asked(2)
  await deleteWhisper(base)
  expect(await both).toEqual(['Abgebrochen.', 'Abgebrochen.'])
  // Both loads ran in the worker that was stopped. The deleted model is merely missing, while the
  // other one's download has failed.
  expect(statuses()).toEqual(['missing', 'error'])
  expect(voicePrefs.consented).toEqual([small])
})

it('finds a model by its weights, and deletes its files only', async () => {
  vi.stubGlobal('caches', fakeCaches())
  const cache = await caches.open(MODEL_CACHE)
  for (const file of [`${base}/config.json`, `${base}/encoder.onnx`, `${small}/config.json`]) {
    await cache.put(`https://hub.example/${file}`, new Response())
  }
  await refreshWhisperState()
  // Only a file with .onnx in its address counts; a config.json alone leaves the model missing.
  expect(statuses()).toEqual(['ready', 'missing'])
  await deleteWhisper(base)
  expect(await cache.keys()).toHaveLength(1)
})
