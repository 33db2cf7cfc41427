// The scan image worker: does the scanner's work on pixels, so that the preview and the buttons never wait for it.
import { answerJob, transfersOf, type ImageJob } from './imageJobs'

self.addEventListener('message', async ({ data: job }: MessageEvent<ImageJob>) => {
  const reply = await answerJob(job)
  self.postMessage(reply, { transfer: transfersOf(reply) })
})
