import { downscalePhoto } from '@/platform/downscalePhoto'
import { fileToBase64 } from '@/platform/fileToBase64'

export interface RecordPhoto {
  name: string
  /** A data URL. */
  image: string
}

const LARGEST_BYTES = 6 * 1024 * 1024

const isPhoto = ({ type, name }: File) =>
  type === 'image/jpeg' || type === 'image/png' || /\.(jpe?g|png|heic)$/i.test(name)

/** A photo small enough to travel with an observation. Its errors are for the user. */
export async function readRecordPhoto(file: File): Promise<RecordPhoto> {
  if (!isPhoto(file)) throw new Error('Bitte ein Foto (JPG oder PNG) wählen.')
  const small = await downscalePhoto(file)
  if (small.size > LARGEST_BYTES) throw new Error('Das Foto ist zu groß (höchstens 6 MB).')
  const content = await fileToBase64(small).catch((cause: unknown) => {
    throw new Error('Das Foto ließ sich nicht lesen.', { cause })
  })
  return { name: small.name, image: `data:${small.type || 'image/jpeg'};base64,${content}` }
}
