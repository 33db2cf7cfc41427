const storageKey = (name: string) => `e-disclosure:${name}`

/** Whether the section was left open on this device; null when nothing is known. */
export function readOpenState(name: string): boolean | null {
  try {
    const stored = localStorage.getItem(storageKey(name))
    return stored === null ? null : stored === '1'
  } catch {
    return null
  }
}

export function writeOpenState(name: string, isOpen: boolean) {
  try {
    localStorage.setItem(storageKey(name), isOpen ? '1' : '0')
  } catch {
    // A full or closed storage only forgets the state.
  }
}
