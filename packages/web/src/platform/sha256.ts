/** Whether the platform encrypts and hashes for us; pages opened over plain http don't have it. */
export function hasWebCrypto(): boolean {
  try {
    return typeof crypto.subtle.encrypt === 'function'
  } catch {
    return false
  }
}

/** SHA-256 as 64 lower-case hexadecimal digits. */
export async function sha256Hex(bytes: BufferSource): Promise<string> {
  return toHex(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)))
}

export const toHex = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
