/** More arguments than this in one call overflow the stack on some devices. */
const PIECE_BYTES = 32_768

/** A file as standard Base64, for a JSON body. */
export async function fileToBase64(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  let binary = ''
  for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + PIECE_BYTES))
  }
  return btoa(binary)
}
