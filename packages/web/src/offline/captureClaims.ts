const lockName = (clientId: string) => `zandro-capture-${clientId}`

/**
 * Whose turn a captured file is. Only one upload works on a file at a time, also when the app is open in several
 * windows: the browser's locks tell them apart, and free the files of a window that is closed or crashes. Where a
 * browser has no such locks, every window is on its own and the server recognises a file that comes twice.
 */
export function createCaptureClaims(locks: LockManager | null | undefined = globalThis.navigator?.locks) {
  /** Being uploaded right now. */
  const inFlight = new Set<string>()
  /** Promised to a screen that uploads the file itself; background passes leave it alone. */
  const reserved = new Set<string>()
  /** Files of this window, each with the function that gives its lock back; the browser takes its time for that. */
  const held = new Map<string, () => Promise<unknown>>()
  const leaving = new Map<string, Promise<unknown>>()
  /** Files of other windows that this one waits for. */
  const awaited = new Map<string, AbortController>()

  async function lock(clientId: string): Promise<boolean> {
    if (!locks || held.has(clientId)) return true
    await leaving.get(clientId)
    return new Promise((resolve) => {
      const request = locks.request(lockName(clientId), { ifAvailable: true }, (granted) => {
        resolve(granted !== null)
        if (!granted) return
        return new Promise<void>((free) => {
          held.set(clientId, () => {
            free()
            return request
          })
        })
      })
      request.catch(() => resolve(true)) // refused altogether, as in some private windows
    })
  }

  function unlockIfUnused(clientId: string) {
    const giveBack = held.get(clientId)
    if (!giveBack || !isFree(clientId)) return
    held.delete(clientId)
    leaving.set(
      clientId,
      giveBack().finally(() => leaving.delete(clientId)),
    )
  }

  /** True when the caller may upload the file now; it then has to `release` it. */
  async function claim(clientId: string): Promise<boolean> {
    if (inFlight.has(clientId)) return false
    inFlight.add(clientId)
    if (await lock(clientId)) return true
    inFlight.delete(clientId)
    return false
  }

  function release(clientId: string) {
    inFlight.delete(clientId)
    unlockIfUnused(clientId)
  }

  async function reserve(clientId: string) {
    reserved.add(clientId)
    await lock(clientId)
  }

  /** False when the file was not reserved. */
  function unreserve(clientId: string): boolean {
    const wasReserved = reserved.delete(clientId)
    unlockIfUnused(clientId)
    return wasReserved
  }

  const isReserved = (clientId: string) => reserved.has(clientId)
  const isFree = (clientId: string) => !inFlight.has(clientId) && !reserved.has(clientId)

  /** Calls back once, when the window that holds the file has let go of it. */
  function onceFree(clientId: string, callback: () => void) {
    if (!locks || awaited.has(clientId)) return
    const wait = new AbortController()
    awaited.set(clientId, wait)
    locks
      .request(lockName(clientId), { signal: wait.signal }, () => {})
      .then(callback, () => {}) // no longer awaited
      .finally(() => awaited.delete(clientId))
  }

  function stopWaiting() {
    for (const wait of awaited.values()) wait.abort()
  }

  return { claim, release, reserve, unreserve, isReserved, isFree, onceFree, stopWaiting }
}
