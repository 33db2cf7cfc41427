export interface Debounced<Args extends unknown[]> {
  (...args: Args): void
  /** Drops the pending call. */
  cancel: () => void
}

/** Calls `fn` once no further call has come for `ms` milliseconds, with the latest arguments. */
export function debounce<Args extends unknown[]>(fn: (...args: Args) => void, ms: number): Debounced<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancel = () => clearTimeout(timer)
  const debounced = (...args: Args) => {
    cancel()
    timer = setTimeout(fn, ms, ...args)
  }
  return Object.assign(debounced, { cancel })
}
