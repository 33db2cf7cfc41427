let asked = false

/**
 * Browsers clear away the data of a site when the device runs out of space, unless it may stay. Asked for once,
 * when the first file has to wait here.
 */
export function keepStorage() {
  if (asked) return
  asked = true
  void navigator.storage?.persist?.().catch(() => {})
}
