/** ä, ö, ü, Ä, Ö, Ü, ß and é as DOS writes them, like the software of many surgeries still, and as Windows does. */
const DOS_LETTERS = new Map([
  [0x84, 0xe4],
  [0x94, 0xf6],
  [0x81, 0xfc],
  [0x8e, 0xc4],
  [0x99, 0xd6],
  [0x9a, 0xdc],
  [0xe1, 0xdf],
  [0x82, 0xe9],
])

/**
 * Where DOS has its letters, and nobody puts the signs that Windows has for them: „ ” ™ š á, and none for 0x81. Surgeries
 * export each patient alone, so that one letter must be enough.
 */
const DOS_PLACE =
  /\x81|[A-Za-z]\x84|[\x94\x99][A-Za-z]|\x9a[A-Z]|[\s\d;,"]\x9a[a-z]|(?:[ae]u|ei|ie|[lrv]o|[Tt]ra)\xe1/

const isDos = (bytes: Uint8Array) =>
  bytes.some((byte, at) => {
    if (byte < 0x80) return false
    return DOS_PLACE.test(String.fromCharCode(...bytes.subarray(Math.max(0, at - 3), at + 2)))
  })

/** A file as text, in UTF-8 or in the one-byte alphabet of older programs. */
export async function readFileText(file: Blob, singleByte = false): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  if (!singleByte) return new TextDecoder().decode(bytes)
  const written = isDos(bytes) ? bytes.map((byte) => DOS_LETTERS.get(byte) ?? byte) : bytes
  return new TextDecoder('iso-8859-1').decode(written)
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
