/** The text of an XML file, by its byte-order mark or the encoding that it declares; UTF-8 otherwise. */
export function decodeXml(bytes: Uint8Array): string {
  try {
    return new TextDecoder(encodingOf(bytes)).decode(bytes)
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
    return new TextDecoder().decode(bytes) // it declares an encoding that nobody knows
  }
}

function encodingOf(bytes: Uint8Array): string {
  const head = String.fromCharCode(...bytes.subarray(0, 200))
  if (head.startsWith('\xff\xfe') || head.startsWith('<\0')) return 'utf-16le'
  if (head.startsWith('\xfe\xff') || head.startsWith('\0<')) return 'utf-16be'
  const declared = /^\s*<\?xml[^>]*\sencoding\s*=\s*["']([\w.:-]+)/.exec(head)?.[1]
  // A declaration that could be read byte by byte is not UTF-16, whatever it says.
  return declared && !/^utf-?16/i.test(declared) ? declared : 'utf-8'
}
