/*
 * Decides what the camera dialog shows while a page is photographed, as pure functions without
 * timers or camera. Preview frames move the state between searching and locking; a shot then runs
 * through capturing and checking, and its verdict ends in kept or retry. The caller carries the
 * state along and sends shutter, settled and checked in that order. The verdict is worked out
 * before the reducer hears of it, and the guide sentence is read from the resulting state.
 */
import { clampShare } from '../image/quad'
import { firstHintText, type QualityHint } from '../image/quality'
import type { AutoCaptureAnswer } from './autoCapture'

export type CapturePhase = 'searching' | 'locking' | 'capturing' | 'checking' | 'kept' | 'retry'
export type CaptureVisual = 'search' | 'lock' | 'flash' | 'warn'

export interface CaptureState {
  phase: CapturePhase
  progress: number
  /** Blurred shots in a row that were taken again. */
  retries: number
  message: string | null
}

export interface CaptureVerdict {
  action: 'retry' | 'keep'
  hints: QualityHint[]
}

type FrameEvent = { type: 'frame'; auto: AutoCaptureAnswer; progress: number; hasQuad: boolean }
export type CaptureEvent =
  | { type: 'reset' | 'shutter' | 'failed' | 'settled' }
  | { type: 'checked'; verdict: CaptureVerdict }
  | FrameEvent

export const INITIAL_CAPTURE_STATE: CaptureState = {
  phase: 'searching',
  progress: 0,
  retries: 0,
  message: null,
}

export const CAPTURE_MESSAGES = {
  blurry: 'Unscharf – nochmal',
  blurryKept: 'Etwas unscharf – ich behalte es. Tipp auf die Seite, um sie neu aufzunehmen.',
  glare: 'Spiegelung im Bild – kipp das Blatt etwas.',
  kept: 'Seite übernommen – tipp sie unten an, um die Ecken anzupassen.',
} as const

const VISUALS: Record<CapturePhase, CaptureVisual> = {
  searching: 'search',
  locking: 'lock',
  capturing: 'flash',
  checking: 'flash',
  kept: 'flash',
  retry: 'warn',
}

export const RING_RADIUS = 16
export const RING_CIRCUMFERENCE = 2 * Math.PI * RING_RADIUS
/**
 * The part of the ring that is still missing: progress 0.75 leaves a quarter of about 100.5, so
 * about 25.1.
 */
export const ringDashOffset = (progress: number) => RING_CIRCUMFERENCE * (1 - clampShare(progress))

export const captureVisual = ({ phase }: CaptureState) => VISUALS[phase]

const isTakingPhoto = ({ phase }: CaptureState) => phase === 'capturing' || phase === 'checking'

export function captureReducer(state: CaptureState, event: CaptureEvent): CaptureState {
  switch (event.type) {
    case 'reset':
      return INITIAL_CAPTURE_STATE
    case 'shutter':
      // A frame that released the shot has set this phase already, so the shutter event after it
      // changes nothing.
      return isTakingPhoto(state) ? state : { ...state, phase: 'capturing', progress: 1 }
    case 'failed':
      return { ...state, phase: 'searching', progress: 0, message: null }
    case 'checked':
      return isTakingPhoto(state) ? afterVerdict(state, event.verdict) : state
    case 'settled':
      // One event ends two waits: the photo has arrived, or the kept message has stood long
      // enough. In other phases a late one does nothing.
      if (state.phase === 'capturing') return { ...state, phase: 'checking' }
      return state.phase === 'kept' ? { ...state, phase: 'searching', message: null } : state
    case 'frame':
      return isTakingPhoto(state) || state.phase === 'kept' ? state : afterFrame(state, event)
  }
}

function afterVerdict({ retries }: CaptureState, { action, hints }: CaptureVerdict): CaptureState {
  if (action === 'retry') {
    return { phase: 'retry', progress: 0, retries: retries + 1, message: CAPTURE_MESSAGES.blurry }
  }
  const remark = hints.includes('blurry') ? 'blurryKept' : hints.includes('glare') ? 'glare' : 'kept'
  return { phase: 'kept', progress: 0, retries: 0, message: CAPTURE_MESSAGES[remark] }
}

function afterFrame(state: CaptureState, { auto, progress, hasQuad }: FrameEvent): CaptureState {
  const isRetry = state.phase === 'retry'
  if (auto === 'capture') return { ...state, phase: 'capturing', progress: 1 }
  if (auto === 'holding' && hasQuad) {
    // The blur message survives the first steady frame after a retry; the next one comes from
    // locking and clears it.
    return { ...state, phase: 'locking', progress, message: isRetry ? state.message : null }
  }
  return { ...state, phase: isRetry ? 'retry' : 'searching', progress: 0 }
}

/** A blurred photo is taken again, but not for ever: some papers simply have nothing sharp on them. */
export function captureVerdict(
  { hints, sharp }: { hints: readonly QualityHint[]; sharp: boolean },
  retries: number,
  maxRetries = 2,
): CaptureVerdict {
  // The measured sharpness decides alone: blurry and glare on a photo that is sharp leave only
  // glare.
  const others = hints.filter((hint) => hint !== 'blurry')
  if (sharp) return { action: 'keep', hints: others }
  // With the default of 2, counts 0 and 1 ask for another shot and 2 keeps the page, so the third
  // photo is the last. A limit of 0 keeps the first.
  return { action: retries < maxRetries ? 'retry' : 'keep', hints: ['blurry', ...others] }
}

/** The one sentence under the live picture. */
export function guideLine(
  state: CaptureState,
  view: { hints: readonly QualityHint[]; hasSheet: boolean; isAuto: boolean },
): { text: string; isWarning: boolean } {
  const line = (text: string, isWarning = captureVisual(state) === 'warn') => ({ text, isWarning })
  // The order is a ranking: a message hides everything else, and a running check comes before the
  // hints of the preview.
  if (state.message) return line(state.message)
  if (isTakingPhoto(state)) return line('Ich prüfe die Schärfe …')
  if (view.hints.length > 0) return line(firstHintText(view.hints), true)
  if (!view.hasSheet) return line('Leg das Blatt auf eine dunkle Fläche – ich suche die Kanten.')
  return line(view.isAuto ? 'Ruhig halten – ich löse gleich aus.' : 'Blatt erkannt – tippe auf den Auslöser.')
}
