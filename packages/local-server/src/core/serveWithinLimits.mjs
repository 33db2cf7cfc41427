// Plain JavaScript, because the PDF reader's process runs without the TypeScript loader.
import { Worker } from 'node:worker_threads'

const MAX_MEMORY_BYTES = 768 * 2 ** 20

// From a thread of its own, since unpacking never pauses. Node's heap limit would not count unpacked bytes.
const WATCH_MEMORY = `setInterval(() => {
  if (process.memoryUsage.rss() > ${MAX_MEMORY_BYTES}) process.kill(process.pid, 'SIGKILL')
}, 50)`

/** Makes this process one of `limitedProcesses`. `answer` tells of its failures in what it gives back. */
export function serveWithinLimits(answer) {
  new Worker(WATCH_MEMORY, { eval: true, execArgv: [] }).unref()
  process.on('disconnect', () => process.exit())
  process.on('message', async (question) => {
    const outcome = await answer(question)
    // Memory is given back late or never. What this file has left behind must not count against the next.
    process.send({ answer: outcome, isSpent: process.memoryUsage.rss() > MAX_MEMORY_BYTES / 2 })
  })
  process.send('ready')
}
