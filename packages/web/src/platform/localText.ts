/*
 * Texts that must be there at once, before anything is awaited: the browser's own storage, also inside the shells.
 * Everything else goes through `storage`.
 */

export function readLocalText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null // blocked
  }
}

/** `null` removes the key. A full or blocked storage is no failure: the value then holds for this page only. */
export function writeLocalText(key: string, text: string | null) {
  try {
    if (text === null) localStorage.removeItem(key)
    else localStorage.setItem(key, text)
  } catch {
    // See above.
  }
}
