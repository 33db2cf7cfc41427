import { closeCameraStream, hasCameraSupport, openCameraStream } from '@/platform/camera'

interface Detector {
  detect: (source: HTMLVideoElement) => Promise<{ rawValue: string }[]>
}
type DetectorClass = new (options: { formats: string[] }) => Detector

const detectorClass = () => (globalThis as { BarcodeDetector?: DetectorClass }).BarcodeDetector
const RETRY_MS = 250

/** This device can read QR codes with its camera. */
export const canScanQr = () => detectorClass() !== undefined && hasCameraSupport()

/**
 * Shows the rear camera in `video` until a QR code is read; gives the function that ends it. It goes on looking
 * while `onFound` answers false: that was not the code it wants.
 */
export async function scanQrFromCamera(
  video: HTMLVideoElement,
  onFound: (text: string) => unknown,
): Promise<() => void> {
  const BarcodeDetector = detectorClass()
  if (!BarcodeDetector) {
    throw new Error(
      'Dein Browser kann keine QR-Codes lesen. Halte einfach die normale Handy-Kamera auf den Code.',
    )
  }
  const detector = new BarcodeDetector({ formats: ['qr_code'] })
  const stream = await openCameraStream()
  video.srcObject = stream
  video.setAttribute('playsinline', '')
  void video.play().catch(() => {})

  let timer: ReturnType<typeof setTimeout> | undefined
  let stopped = false
  const stop = () => {
    stopped = true
    clearTimeout(timer)
    closeCameraStream(stream)
    video.srcObject = null
  }

  async function look() {
    if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) {
      const codes = await detector.detect(video).catch(() => [])
      if (stopped) return
      if (codes.some(({ rawValue }) => onFound(rawValue) !== false)) return stop()
    }
    if (!stopped) timer = setTimeout(() => void look(), RETRY_MS)
  }
  void look()
  return stop
}
