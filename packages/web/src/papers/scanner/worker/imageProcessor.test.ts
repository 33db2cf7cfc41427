/*
 * Runs the image processor against a fake worker, to show that each call gets its result whether
 * the worker answers, refuses a job or breaks down. Jobs collect in `worker.jobs`; a test answers
 * them through the real `answerJob`, by a reply of its own, or not at all.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { drawPicture } from '@/testing/pictures'
import { analyzeFrame } from '../image/findSheet'
import { answerJob, type ImageJob, type ImageJobReply } from './imageJobs'
import { createImageProcessor } from './imageProcessor'

let worker: FakeWorker

/** Takes the buffers away as a real one does, and answers when the test says so. */
class FakeWorker extends EventTarget {
  jobs: ImageJob[] = []
  postMessage(job: ImageJob, transfer: Transferable[]) {
    // Cloning with `transfer` detaches the sender's buffers, so work repeated after a failure
    // succeeds only if the processor posted a copy.
    this.jobs.push(structuredClone(job, { transfer }))
  }
  reply(data: ImageJobReply) {
    this.dispatchEvent(new MessageEvent('message', { data }))
  }
}

const picture = (level: number) => drawPicture(4, 2, () => level)

beforeEach(() => {
  worker = new FakeWorker()
  // An arrow function can't be called with `new`; the object returned here takes the place of the
  // new instance.
  vi.stubGlobal('Worker', function () {
    return worker
  })
})
afterEach(() => vi.unstubAllGlobals())

it('matches answers to their jobs in whatever order they come', async () => {
  const processor = createImageProcessor()
  const analysis = processor.analyze(picture(10))
  const page = processor.process(picture(20), { quad: null, enhance: false, rotation: 1 })
  for (const job of worker.jobs.toReversed()) worker.reply(await answerJob(job))

  expect((await analysis).quality.brightness).toBe(10)
  // One quarter turn makes the 4 × 2 picture 2 × 4, and without a quad or enhancing the level
  // stays 20.
  expect(await page).toEqual(drawPicture(2, 4, () => 20))
})

it('does a job itself that failed in the worker', async () => {
  const analysis = createImageProcessor().analyze(picture(10))
  // Ids count up from 1 in each processor, so this refuses the first job.
  worker.reply({ id: 1, ok: false, error: 'Out of memory' })
  expect(await analysis).toEqual(analyzeFrame(picture(10)))
})

it('does all waiting and later jobs itself once the worker has broken', async () => {
  const processor = createImageProcessor()
  const waiting = [10, 20, 30].map((level) => processor.analyze(picture(level)))
  worker.dispatchEvent(new Event('error'))

  const all = await Promise.all([...waiting, processor.analyze(picture(40))])
  expect(all.map(({ quality }) => quality.brightness)).toEqual([10, 20, 30, 40])
  // The fourth picture came after the error and was never posted.
  expect(worker.jobs).toHaveLength(3)
})
