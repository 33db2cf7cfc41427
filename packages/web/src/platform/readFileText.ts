/** A file as text, in UTF-8 or in the one-byte alphabet of older programs. */
export async function readFileText(file: Blob, singleByte = false): Promise<string> {
  return new TextDecoder(singleByte ? 'iso-8859-1' : 'utf-8').decode(await file.arrayBuffer())
}

/**
 * For exports of other programs, which tell nowhere how they are written: as UTF-8 unless umlauts break in it. Excel's
 * "Unicode-Text" begins with a mark of its own.
 */
export async function readExportedText(file: Blob): Promise<string> {
  const text = await readFileText(file)
  if (!text.includes('\uFFFD')) return text
  const old = await readFileText(file, true)
  return old.startsWith('ÿþ') ? new TextDecoder('utf-16le').decode(await file.arrayBuffer()) : old
}
