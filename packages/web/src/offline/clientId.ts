import { toHex } from '@/platform/sha256'

/**
 * A random UUID (version 4). It travels with everything that may be sent twice, so that the server recognises
 * the repetition.
 */
export function newClientId(): string {
  const source = globalThis.crypto as Crypto | undefined
  if (typeof source?.randomUUID === 'function') return source.randomUUID()

  // Pages opened over plain http (an office server in the local network) have no randomUUID.
  const bytes =
    typeof source?.getRandomValues === 'function'
      ? source.getRandomValues(new Uint8Array(16))
      : Uint8Array.from({ length: 16 }, () => Math.floor(Math.random() * 256))
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  return toHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
