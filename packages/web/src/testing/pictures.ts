/** A picture whose pixels have the gray level that `levelAt` gives for their place. */
export function drawPicture(width: number, height: number, levelAt: (x: number, y: number) => number) {
  const data = new Uint8ClampedArray(width * height * 4).fill(255)
  for (let pixel = 0; pixel < width * height; pixel++) {
    data.fill(levelAt(pixel % width, Math.floor(pixel / width)), pixel * 4, pixel * 4 + 3)
  }
  return { data, width, height }
}

/** As much of a JPEG as a reader of headers looks at: a segment to skip, the frame header, and filling. */
export function jpegBytes(
  width: number,
  height: number,
  { components = 3, marker = 0xc0, length = 40 } = {},
) {
  const word = (value: number) => [value >> 8, value & 0xff]
  const misleadingSegment = [0xff, 0xe1, 0, 6, 0xff, 0xc0, 0, 0]
  const frame = [0xff, marker, 0, 17, 8, ...word(height), ...word(width), components]
  const bytes = new Uint8Array(length)
  bytes.set([0xff, 0xd8, ...misleadingSegment, ...frame])
  return bytes
}
