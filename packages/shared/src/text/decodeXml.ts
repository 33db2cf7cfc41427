/** A byte-order mark, or the first "<" in two bytes. */
const FIRST_BYTES = [
  { bytes: [0xef, 0xbb], encoding: 'utf-8' },
  { bytes: [0xff, 0xfe], encoding: 'utf-16le' },
  { bytes: [0xfe, 0xff], encoding: 'utf-16be' },
  { bytes: [0x3c, 0x00], encoding: 'utf-16le' },
  { bytes: [0x00, 0x3c], encoding: 'utf-16be' },
]

/** The text of an XML file in the encoding that the file itself tells; UTF-8 when it tells none that is known. */
export function decodeXml(bytes: Uint8Array): string {
  const marked = FIRST_BYTES.find((start) => start.bytes.every((byte, at) => bytes[at] === byte))
  try {
    return new TextDecoder(marked?.encoding ?? declaredEncoding(bytes)).decode(bytes)
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
    return new TextDecoder().decode(bytes)
  }
}

function declaredEncoding(bytes: Uint8Array): string | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, 200))
  const name = /^\s*<\?xml[^>]*\sencoding\s*=\s*["']([\w.:-]+)/.exec(start)?.[1]
  // Some programs declare UTF-16 and write UTF-8: a declaration that reads byte by byte is not in UTF-16.
  return name?.toLowerCase().startsWith('utf-16') ? undefined : name
}
