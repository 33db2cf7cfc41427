import { serveWithinLimits } from '../core/serveWithinLimits.mjs'

// Asked for "time" or "memory", it takes too much of that and never answers. Anything else it says back.
serveWithinLimits(async (question) => {
  const hoard = question === 'memory' ? Buffer.alloc(800 * 2 ** 20, 1) : null
  while (question === 'time' || hoard?.[0]) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0)
  return question
})
