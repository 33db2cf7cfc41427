import type { GrayImage } from '../image/pixels'
import { quadDrift, type Quad } from '../image/quad'
import { thumbDifference, type QualityHint } from '../image/quality'

export type AutoCaptureAnswer = 'capture' | 'holding' | 'searching' | 'cooldown'

export interface AutoCaptureOptions {
  /** Steady frames in a row that release the shutter. */
  stableFrames?: number
  /** Up to this difference between two frames the picture stands still. */
  maxMotion?: number
  /** Up to this drift of its corners the sheet lies still. */
  quadTolerance?: number
  /** From this difference to the last shot on, the camera sees something new. */
  rearmMotion?: number
}

export interface WatchedFrame {
  thumb: GrayImage
  quad: Quad | null
  hints: readonly QualityHint[]
}

const changeSince = (earlier: GrayImage | null, thumb: GrayImage) =>
  earlier ? thumbDifference(earlier, thumb) : 255

/** Tells when picture and sheet stand still; after a shot it waits for another view, so no page is taken twice. */
export function autoCaptureDetector({
  stableFrames = 6,
  maxMotion = 4,
  quadTolerance = 0.02,
  rearmMotion = 18,
}: AutoCaptureOptions = {}) {
  let previous: WatchedFrame | null = null
  let steadyCount = 0
  let cooldown: { shotView: GrayImage | null } | null = null

  function captured() {
    cooldown = { shotView: previous?.thumb ?? null }
    steadyCount = 0
  }

  function push(frame: WatchedFrame): AutoCaptureAnswer {
    const { thumb, quad, hints } = frame
    const before = previous
    previous = frame

    if (cooldown) {
      if (quad && changeSince(cooldown.shotView, thumb) < rearmMotion) return 'cooldown'
      cooldown = null
      return 'searching'
    }

    const isGood = !!quad && !hints.includes('dark') && !hints.includes('blurry')
    const isSteady = !!quad && !!before?.quad && quadDrift(before.quad, quad) <= quadTolerance
    if (!isGood) steadyCount = 0
    else if (isSteady && changeSince(before.thumb, thumb) <= maxMotion) steadyCount += 1
    else steadyCount = Math.min(steadyCount, 1) // a jolt with the sheet still in view

    if (steadyCount < stableFrames) return steadyCount > 0 ? 'holding' : 'searching'
    captured()
    return 'capture'
  }

  return {
    get progress() {
      return Math.min(1, steadyCount / stableFrames)
    },
    push,
    /** A shot was taken, by whoever. */
    captured,
    reset() {
      previous = cooldown = null
      steadyCount = 0
    },
  }
}
