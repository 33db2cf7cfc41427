import { onTestFinished, vi } from 'vitest'

function stub(name: string, value: unknown) {
  vi.stubGlobal(name, value)
  onTestFinished(() => void vi.unstubAllGlobals())
}

/** A microphone and a recorder for this test; the recorder delivers "sound" when it stops. */
export function fakeMicrophone(supportedTypes = ['audio/webm;codecs=opus']) {
  const tracks: { isLive: boolean }[] = []
  function grant() {
    const track = { isLive: true, stop: () => void (track.isLive = false) }
    tracks.push(track)
    return { getTracks: () => [track] }
  }
  const getUserMedia = vi.fn(async () => grant())

  class Recorder {
    static isTypeSupported = (type: string) => supportedTypes.includes(type)
    state = 'inactive'
    mimeType: string
    ondataavailable?: (event: { data: Blob }) => void
    onstop?: () => void

    constructor(_stream: unknown, options?: { mimeType?: string }) {
      this.mimeType = options?.mimeType ?? ''
    }
    start() {
      this.state = 'recording'
    }
    stop() {
      this.state = 'inactive'
      queueMicrotask(() => {
        this.ondataavailable?.({ data: new Blob(['sound']) })
        this.onstop?.()
      })
    }
  }
  stub('MediaRecorder', Recorder)
  stub('navigator', { mediaDevices: { getUserMedia } })
  return { getUserMedia, grant, Recorder, isOn: () => tracks.some(({ isLive }) => isLive) }
}

/** Workers that do nothing but note what they are sent; the test answers for them. */
export function fakeWorkers() {
  const started: FakeWorker[] = []
  class FakeWorker {
    received: { id?: number; type: string }[] = []
    isTerminated = false
    onmessage?: (event: { data: object }) => void
    onerror?: (event: object) => void

    constructor() {
      started.push(this)
    }
    postMessage = (message: { type: string }) => void this.received.push(message)
    terminate = () => void (this.isTerminated = true)
    /** Answers the latest request. */
    answer = (data: object) =>
      this.onmessage?.({ data: { id: this.received.findLast(({ id }) => id)?.id, ...data } })
  }
  stub('Worker', FakeWorker)

  /** The latest worker, once it has been sent so many messages. */
  const asked = (count = 1) =>
    vi.waitUntil(() => {
      const worker = started.at(-1)
      return worker && !worker.isTerminated && worker.received.length >= count && worker
    })
  return { started, asked }
}
