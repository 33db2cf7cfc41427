import { decodeImage, encodeJpeg } from '../image/conversions'
import { analyzeFrame, type FrameAnalysis } from '../image/findSheet'
import { PAGE_MAX_SIDE } from '../image/perspective'
import { toGrayscale, type RgbaImage, type Size } from '../image/pixels'
import { processPage, type ProcessOptions } from '../image/processPage'
import { measureSharpness } from '../image/quality'

/** The work on pixels. */
export interface PixelWork {
  analyze: (image: RgbaImage) => Promise<FrameAnalysis>
  process: (image: RgbaImage, options: ProcessOptions) => Promise<RgbaImage>
}

/** The way from a file to pixels and back. */
export interface PhotoCodec {
  decode: (file: Blob, maxSide: number) => Promise<RgbaImage>
  encode: (image: RgbaImage) => Promise<Blob>
}

/** Size and sharpness are those of the reduced copy that was looked at. */
export interface PhotoAnalysis extends FrameAnalysis, Size {
  sharpness: number
}

/** The work on whole files. */
export interface PhotoWork {
  inspect: (photo: Blob, maxSide: number) => Promise<PhotoAnalysis>
  /** The finished page as a JPEG. */
  render: (photo: Blob, options: ProcessOptions) => Promise<Blob>
}

export const inlinePixelWork: PixelWork = {
  analyze: async (image) => analyzeFrame(image),
  process: async (image, options) => processPage(image, options),
}

/** Decodes and encodes on the calling thread, and leaves the pixels to `pixels`. */
export function photoWork(
  pixels: PixelWork,
  { decode = decodeImage, encode = encodeJpeg }: Partial<PhotoCodec> = {},
): PhotoWork {
  return {
    async inspect(photo, maxSide) {
      const image = await decode(photo, maxSide)
      const { data, width, height } = image
      const sharpness = measureSharpness(toGrayscale(data, width, height))
      return { ...(await pixels.analyze(image)), width, height, sharpness }
    },
    render: async (photo, options) =>
      encode(await pixels.process(await decode(photo, PAGE_MAX_SIDE), options)),
  }
}
