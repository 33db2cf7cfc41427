/** What the phone shell and the desktop container hand back for a subscription. */
interface ListenerHandle {
  remove: () => Promise<void>
}

/**
 * Subscribes to an event of a shell whose handle arrives later. The function given back ends the subscription at
 * any time, also before the handle is there. `onFailure` hears of a subscription that never came about.
 */
export function listenToShell(subscribe: () => Promise<ListenerHandle>, onFailure?: () => void): () => void {
  let released = false
  let handle: ListenerHandle | undefined

  void subscribe().then(
    (arrived) => {
      if (released) void arrived.remove().catch(() => {})
      else handle = arrived
    },
    onFailure ?? (() => {}),
  )

  return () => {
    released = true
    void handle?.remove().catch(() => {})
    handle = undefined
  }
}

/** How the phone shell tells that the user has closed a camera, a gallery or a sheet. */
export const isCancelError = (error: unknown) =>
  /cancel/i.test(error instanceof Error ? error.message : String(error))
