/*
 * Defines the messages between the calling thread and the image worker, and does the work they ask
 * for. A task travels as a job with an id; `answerJob` runs it through `outcomeOf` and puts the
 * same id on the reply, by which the sender finds its waiting promise. `transfersOf` names what
 * must be handed over when a message is posted, in either direction.
 */
import { readHeldFrame } from '../image/conversions'
import { analyzeFrame, type FrameAnalysis } from '../image/findSheet'
import type { RgbaImage, Size } from '../image/pixels'
import { processPage, type ProcessOptions } from '../image/processPage'
import { inlinePixelWork, photoWork, type PhotoAnalysis } from './photoWork'

/** An image on its way between the threads: the buffer is handed over, not copied. */
export interface TravellingImage extends Size {
  data: ArrayBuffer
}

export type ImageTask =
  | ({ type: 'analyze' } & TravellingImage)
  | ({ type: 'process'; options: ProcessOptions } & TravellingImage)
  | { type: 'watch'; frame: VideoFrame; maxSide: number }
  | { type: 'inspect'; photo: Blob; maxSide: number }
  | { type: 'render'; photo: Blob; options: ProcessOptions }

export type ImageOutcome =
  | { type: 'analyze'; result: FrameAnalysis }
  | ({ type: 'process' } & TravellingImage)
  | { type: 'inspect'; result: PhotoAnalysis }
  | { type: 'render'; result: Blob }

export type ImageJob = { id: number } & ImageTask
export type ImageJobReply = { id: number } & (({ ok: true } & ImageOutcome) | { ok: false; error: string })

/**
 * Lays a view over the buffer that came in, without copying the pixels again.
 */
export const arrivedImage = ({ data, width, height }: TravellingImage): RgbaImage => ({
  data: new Uint8ClampedArray(data),
  width,
  height,
})

/**
 * Photos and finished pages are blobs, which a message can carry without a transfer, so `inspect`
 * and `render` give an empty list.
 */
export function transfersOf(message: ImageJob | ImageJobReply): Transferable[] {
  if ('frame' in message) return [message.frame]
  return 'data' in message ? [message.data] : []
}

const photos = photoWork(inlinePixelWork)

async function outcomeOf(task: ImageTask): Promise<ImageOutcome> {
  switch (task.type) {
    case 'analyze':
      return { type: 'analyze', result: analyzeFrame(arrivedImage(task)) }
    case 'watch':
      return { type: 'analyze', result: analyzeFrame(readHeldFrame(task.frame, task.maxSide)) }
    case 'inspect':
      return { type: 'inspect', result: await photos.inspect(task.photo, task.maxSide) }
    case 'render':
      return { type: 'render', result: await photos.render(task.photo, task.options) }
    case 'process': {
      const { data, width, height } = processPage(arrivedImage(task), task.options)
      // The whole buffer is sent and `arrivedImage` reads all of it, so the pixels must fill it
      // exactly: width × height × 4 bytes.
      return { type: 'process', data: data.buffer, width, height }
    }
  }
}

/** Every job gets an answer, also one that fails. */
export async function answerJob(job: ImageJob): Promise<ImageJobReply> {
  try {
    return { id: job.id, ok: true, ...(await outcomeOf(job)) }
  } catch (failure) {
    // The sender turns `ok: false` into null and then does the job on its own thread.
    return { id: job.id, ok: false, error: failure instanceof Error ? failure.message : String(failure) }
  }
}
