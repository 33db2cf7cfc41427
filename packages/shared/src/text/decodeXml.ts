/**
 * The text of a file, by its byte-order mark or the encoding that an XML file declares; otherwise UTF-8, or Windows' own
 * alphabet, in which old editors and banks write.
 */
export function decodeXml(bytes: Uint8Array): string {
  const encoding = encodingOf(bytes)
  try {
    return new TextDecoder(encoding ?? 'utf-8', { fatal: !encoding }).decode(bytes)
  } catch {
    return new TextDecoder(encoding ? 'utf-8' : 'windows-1252').decode(bytes) // the declared one may be unknown
  }
}

function encodingOf(bytes: Uint8Array): string | undefined {
  const head = String.fromCharCode(...bytes.subarray(0, 200))
  if (head.startsWith('\xff\xfe') || head.startsWith('<\0')) return 'utf-16le'
  if (head.startsWith('\xfe\xff') || head.startsWith('\0<')) return 'utf-16be'
  const declared = /^\s*<\?xml[^>]*\sencoding\s*=\s*["']([\w.:-]+)/.exec(head)?.[1]
  // A declaration that could be read byte by byte is not UTF-16, whatever it says.
  return declared && /^utf-?16/i.test(declared) ? 'utf-8' : declared
}
