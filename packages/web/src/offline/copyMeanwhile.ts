/** An answer on a good line is quicker, so that nothing outdated flashes up there. */
const PATIENCE_MS = 500

type ReadCopy<Copy> = () => Copy | null | undefined | Promise<Copy | null | undefined>

/** A line that stalls fails only after half a minute. Until `loading` ends, `show` gets what the device keeps. */
export function withCopyMeanwhile<Answer, Copy>(
  loading: Promise<Answer>,
  readCopy: ReadCopy<Copy>,
  show: (copy: Copy) => void,
): Promise<Answer> {
  let hasEnded = false
  const timer = setTimeout(async () => {
    const copy = await readCopy()
    if (copy && !hasEnded) show(copy)
  }, PATIENCE_MS)
  return loading.finally(() => {
    hasEnded = true
    clearTimeout(timer)
  })
}

/** The same for who needs one value: the answer, or the device's copy when the line keeps everybody waiting. */
export const answerOrCopy = <T>(loading: Promise<T>, readCopy: ReadCopy<T>): Promise<T> =>
  new Promise((resolve, reject) => void withCopyMeanwhile(loading, readCopy, resolve).then(resolve, reject))
