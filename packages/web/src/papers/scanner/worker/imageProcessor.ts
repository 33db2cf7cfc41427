import { grabVideoFrame, holdVideoFrame } from '../image/conversions'
import type { FrameAnalysis } from '../image/findSheet'
import type { RgbaImage } from '../image/pixels'
import { arrivedImage, transfersOf } from './imageJobs'
import type { ImageJob, ImageJobReply, ImageTask, TravellingImage } from './imageJobs'
import { inlinePixelWork, photoWork, type PhotoWork, type PixelWork } from './photoWork'

export interface ImageProcessor extends PixelWork, PhotoWork {
  readonly usesWorker: boolean
  /** Analyses what the preview shows now; null before its first frame. */
  watch: (video: HTMLVideoElement, maxSide: number) => Promise<FrameAnalysis | null>
  /** Jobs that are still running get no answer. */
  dispose: () => void
}

async function watchByPixels({ analyze }: PixelWork, video: HTMLVideoElement, maxSide: number) {
  const frame = grabVideoFrame(video, maxSide)
  return frame && analyze(frame)
}

export const inlineImageProcessor = (): ImageProcessor => ({
  usesWorker: false,
  ...inlinePixelWork,
  ...photoWork(inlinePixelWork),
  watch: (video, maxSide) => watchByPixels(inlinePixelWork, video, maxSide),
  dispose() {},
})

/** Works in a worker of its own. Whatever the worker can't do is done on the calling thread instead. */
export function createImageProcessor({ inline = false } = {}): ImageProcessor {
  const worker = inline ? null : startWorker()
  if (!worker) return inlineImageProcessor()
  const { ask, hasFailed, dispose } = connectTo(worker)

  const pixels: PixelWork = {
    async analyze(image) {
      const reply = await ask({ type: 'analyze', ...copyOf(image) })
      return reply?.type === 'analyze' ? reply.result : inlinePixelWork.analyze(image)
    },
    async process(image, options) {
      const reply = await ask({ type: 'process', options, ...copyOf(image) })
      return reply?.type === 'process' ? arrivedImage(reply) : inlinePixelWork.process(image, options)
    },
  }
  // Reading out a photo or a camera frame is what would make the preview stutter, so both go to the worker whole.
  // Older phones can't draw there: they read here and send only the pixels.
  const decodingHere = photoWork(pixels)

  return {
    get usesWorker() {
      return !hasFailed()
    },
    ...pixels,
    async watch(video, maxSide) {
      const frame = hasFailed() ? null : holdVideoFrame(video)
      const reply = frame && (await ask({ type: 'watch', frame, maxSide }).finally(() => frame.close()))
      return reply?.type === 'analyze' ? reply.result : watchByPixels(pixels, video, maxSide)
    },
    async inspect(photo, maxSide) {
      const reply = await ask({ type: 'inspect', photo, maxSide })
      return reply?.type === 'inspect' ? reply.result : decodingHere.inspect(photo, maxSide)
    },
    async render(photo, options) {
      const reply = await ask({ type: 'render', photo, options })
      return reply?.type === 'render' ? reply.result : decodingHere.render(photo, options)
    },
    dispose,
  }
}

/** The worker takes its buffer away; the caller's must stay for the case that the job fails. */
const copyOf = ({ data, width, height }: RgbaImage): TravellingImage => ({
  data: data.slice().buffer,
  width,
  height,
})

function startWorker(): Worker | null {
  if (typeof Worker === 'undefined') return null
  try {
    return new Worker(new URL('./scanImage.worker.ts', import.meta.url), { type: 'module' })
  } catch {
    return null // a web view without module workers
  }
}

function connectTo(worker: Worker) {
  const pending = new Map<number, { resolve: (reply: ImageJobReply) => void; reject: (why: Error) => void }>()
  let lastId = 0
  let hasFailed = false

  worker.addEventListener('message', ({ data: reply }: MessageEvent<ImageJobReply>) => {
    pending.get(reply.id)?.resolve(reply)
    pending.delete(reply.id)
  })
  worker.addEventListener('error', () => {
    hasFailed = true
    for (const { reject } of pending.values()) reject(new Error('Bildverarbeitung nicht verfügbar'))
    pending.clear()
  })

  const send = (job: ImageJob) =>
    new Promise<ImageJobReply>((resolve, reject) => {
      pending.set(job.id, { resolve, reject })
      worker.postMessage(job, transfersOf(job))
    })

  return {
    /** The worker's good answer, or null when the caller has to do the work itself. */
    async ask(task: ImageTask) {
      if (hasFailed) return null
      const reply = await send({ id: ++lastId, ...task }).catch(() => null)
      return reply?.ok ? reply : null
    },
    hasFailed: () => hasFailed,
    dispose() {
      worker.terminate()
      pending.clear()
    },
  }
}
