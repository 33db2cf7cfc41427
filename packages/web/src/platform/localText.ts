/*
 * Texts that must be there at once, before anything is awaited: the browser's own storage, also inside the shells.
 * They belong to the device; what belongs to a user goes through `ownedStorage`.
 */

export function readLocalText(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null // blocked
  }
}

/** `null` removes the key. False when the storage is full or blocked: the former text then stays. */
export function writeLocalText(key: string, text: string | null): boolean {
  try {
    if (text === null) localStorage.removeItem(key)
    else localStorage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** The keys of all that is stored; none when the storage is blocked. */
export function localTextKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** The stored value, unchecked; null when there is none, or none that can be read. */
export function readLocalJson(key: string): unknown {
  try {
    return JSON.parse(readLocalText(key) ?? 'null')
  } catch {
    return null
  }
}

export const writeLocalJson = (key: string, value: unknown) => writeLocalText(key, JSON.stringify(value))

/** Another tab has changed what is stored. Without that, the next change here, which is written whole, would undo it. */
export function onStoredElsewhere(key: string, read: () => unknown) {
  addEventListener('storage', (event) => {
    if (event.key === key) read()
  })
}

/** Like `readLocalJson`, for what lasts only as long as this tab. */
export function readTabJson(key: string): unknown {
  try {
    return JSON.parse(sessionStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

/** `null` removes the key. False when the storage is full or blocked. */
export function writeTabJson(key: string, value: unknown): boolean {
  try {
    if (value === null) sessionStorage.removeItem(key)
    else sessionStorage.setItem(key, JSON.stringify(value))
    return true
  } catch {
    return false
  }
}

/** For whoever signs out at a device that others use, too. */
export function forgetTab() {
  try {
    sessionStorage.clear()
  } catch {
    // blocked, so there is nothing in it
  }
}
