const PAUSE_MS = 500

/** The letters typed to find an entry, forgotten after a pause. */
export function createTypedText() {
  let text = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  function clear() {
    clearTimeout(timer)
    text = ''
  }

  function set(next: string) {
    clear()
    text = next
    timer = setTimeout(clear, PAUSE_MS)
    return text
  }

  return { text: () => text, set, clear }
}

/** A key that writes something. The space doesn't count: it chooses. */
export const isTypedCharacter = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey

/** The first index from `start` on, once around the list, that passes the test; else -1. */
export function firstAround(count: number, start: number, test: (index: number) => boolean): number {
  for (let steps = 0; steps < count; steps += 1) {
    const index = (start + steps) % count
    if (test(index)) return index
  }
  return -1
}
