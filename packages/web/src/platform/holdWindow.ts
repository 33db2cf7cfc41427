const ask = (event: BeforeUnloadEvent) => event.preventDefault()

let running = 0

/** Has the browser ask before the window closes or loads anew while `work` runs: what it sends is nowhere safe yet. */
export async function holdWindow<Result>(work: () => Promise<Result>): Promise<Result> {
  if (++running === 1) window.addEventListener('beforeunload', ask)
  try {
    return await work()
  } finally {
    if (--running === 0) window.removeEventListener('beforeunload', ask)
  }
}
