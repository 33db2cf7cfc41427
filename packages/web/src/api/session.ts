/**
 * The number of the session that holds now. The `auth` store raises it at logout and when another user or
 * tenant signs in, never for a refreshed token. Work that finishes late compares it with the number it began
 * with, before it changes anything.
 */
let session = 0

export const currentSession = () => session

/** For the `auth` store only. */
export function beginNextSession() {
  session += 1
}
