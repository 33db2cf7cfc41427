/**
 * Keeps a queue of holders per lock name and runs them one after another. `request` queues its
 * holder in a microtask and starts `grant` when it is alone there; `grant` awaits the head,
 * removes it and calls itself for the next.
 */
type Holder = (lock: Lock | null) => unknown

/** The locks of a browser with several windows, for tests: exclusive ones only, first come, first served. */
export function fakeLocks() {
  const queues = new Map<string, Holder[]>()

  async function grant(name: string) {
    const [holder] = queues.get(name) ?? []
    if (!holder) return
    await holder({ name, mode: 'exclusive' })
    // Removed only after it has finished, so a queue that isn't empty means that the lock is
    // taken.
    queues.get(name)!.shift()
    void grant(name)
  }

  function request(name: string, options: LockOptions, callback: Holder) {
    const queue = queues.get(name) ?? []
    queues.set(name, queue)
    return new Promise((resolve, reject) => {
      options.signal?.addEventListener('abort', () => reject(options.signal!.reason))
      queueMicrotask(() => {
        if (options.ifAvailable && queue.length > 0) return resolve(callback(null))
        queue.push(async (lock) => {
          // A request aborted while waiting still takes its turn, but without its callback; its
          // promise is already rejected, so resolving changes nothing.
          const result = options.signal?.aborted ? undefined : await callback(lock)
          resolve(result)
        })
        if (queue.length === 1) void grant(name)
      })
    })
  }
  return { request } as unknown as LockManager
}
