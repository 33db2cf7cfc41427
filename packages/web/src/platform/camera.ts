const MAX_TRACK_SIDE = 4096

export const hasCameraSupport = () => typeof navigator.mediaDevices?.getUserMedia === 'function'

const canTakeStills = () => typeof ImageCapture !== 'undefined'

/** Not every browser tells them, and the standard's types don't know the torch yet. */
const capabilitiesOf = (track: MediaStreamTrack): MediaTrackCapabilities & { torch?: boolean } =>
  track.getCapabilities?.() ?? {}

/** The largest picture that the track offers and a phone can still draw. */
export function largestTrackSize(track: MediaStreamTrack): { width: number; height: number } | null {
  const { width, height } = capabilitiesOf(track)
  if (!width?.max || !height?.max) return null
  const scale = Math.min(1, MAX_TRACK_SIDE / Math.max(width.max, height.max))
  return { width: Math.round(width.max * scale), height: Math.round(height.max * scale) }
}

const idealSize = (width: number, height: number) => ({ width: { ideal: width }, height: { ideal: height } })

/** The camera at the back. Where it takes no stills, a frame has to serve as the photo, so it films as large as it can. */
export async function openCameraStream(): Promise<MediaStream> {
  const size = canTakeStills() ? idealSize(1920, 1080) : idealSize(3840, 2160)
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { facingMode: { ideal: 'environment' }, ...size },
  })
  const [track] = stream.getVideoTracks()
  const largest = track && !canTakeStills() && largestTrackSize(track)
  // A camera that refuses goes on filming in the size it has.
  if (largest) await track.applyConstraints(idealSize(largest.width, largest.height)).catch(() => {})
  return stream
}

export function closeCameraStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}

/** Asks for the full size of the sensor, where the camera tells it. */
export async function photoSettings(camera: ImageCapture): Promise<PhotoSettings | undefined> {
  const offered = await camera.getPhotoCapabilities().catch(() => null)
  const imageWidth = offered?.imageWidth?.max
  const imageHeight = offered?.imageHeight?.max
  return imageWidth && imageHeight ? { imageWidth, imageHeight } : undefined
}

/** A photo in the camera's full size; null where the platform takes none. */
export async function takeStill(track: MediaStreamTrack): Promise<Blob | null> {
  if (!canTakeStills() || track.readyState !== 'live') return null
  const camera = new ImageCapture(track)
  return camera.takePhoto(await photoSettings(camera))
}

export const hasTorch = (track: MediaStreamTrack) => !!capabilitiesOf(track).torch

/** Fails when the camera refuses. */
export const setTorch = (track: MediaStreamTrack, isOn: boolean) =>
  track.applyConstraints({ advanced: [{ torch: isOn } as MediaTrackConstraintSet] })
