import { TEAM_LIMITS } from '@vandrel/shared'
import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { watchSession } from '@/api/session'
import { isRepeatedPress } from '@/design/doubleClicks'
import { RecorderError, VoiceRecorder, type RecordedVoiceMessage } from '@/pendro/voice/voiceRecorder'
import { hapticTap } from '@/platform/haptics'
import { toastError, useToast } from '@/stores/toasts'
import type { TeamStagedFile } from '../store/outboxRecords'

/** `hold`: a finger keeps the recording going. `locked`: it goes on by itself. */
export type RecorderMode = 'idle' | 'hold' | 'locked'

/** What becomes of a clip: sent at once, put beside the text to be heard first, or let go with a way back. */
export type ClipUse = 'send' | 'stage' | 'discard'

const CANCEL_SLIDE_PX = -90
const TAP_MS = 350
const SHORTEST_MS = 700
const SHOWN_LEVELS = 40
const KEEP_EVERY_MS = 3000

export interface VoiceRecordingOptions {
  mode: Ref<RecorderMode>
  isDisabled: () => boolean
  onClip: (clip: TeamStagedFile, use: ClipUse) => void
  /** Keeps what was said so far, in case the page is closed; null once the recording has ended. */
  keepClip: (clip: TeamStagedFile | null) => void
}

const clipOf = ({ fileName: name, ...message }: RecordedVoiceMessage): TeamStagedFile => ({
  key: `v-${Date.now().toString(36)}`,
  name,
  kind: 'voice',
  ...message,
})

/** One microphone button: hold it to record and send, slide to the left to discard, or tap it to talk hands-free. */
export function useVoiceRecording({ mode, isDisabled, onClip, keepClip }: VoiceRecordingOptions) {
  const toast = useToast()
  const elapsedMs = ref(0)
  const level = ref(0)
  const levels = shallowRef<readonly number[]>([])
  const slide = ref(0)
  const willCancel = computed(() => slide.value < CANCEL_SLIDE_PX)

  let recorder: VoiceRecorder | undefined
  let isStarting = false
  let isSameSession = () => true
  let press = { id: -1, x: 0, at: 0 }

  async function begin(next: RecorderMode) {
    mode.value = next
    elapsedMs.value = level.value = slide.value = 0
    levels.value = []
    const started = new VoiceRecorder({
      maxMs: TEAM_LIMITS.voiceMaxMs,
      onTick(ms) {
        const isDue = Math.floor(ms / KEEP_EVERY_MS) > Math.floor(elapsedMs.value / KEEP_EVERY_MS)
        if (isDue && isSameSession()) keepClip(clipOf(started.soFar()))
        elapsedMs.value = ms
      },
      onLevel(now) {
        level.value = now
        levels.value = [...levels.value, now].slice(-SHOWN_LEVELS)
      },
      onEnd(isFull) {
        toast.info(`${isFull ? '5 Minuten erreicht' : 'Das Mikrofon ist weg'} – die Aufnahme ist fertig.`)
        void finish(isFull && mode.value === 'hold' ? 'send' : 'stage') // half a sentence isn't sent
      },
    })
    recorder = started
    isSameSession = watchSession()
    isStarting = true
    try {
      await started.start()
      void hapticTap()
    } catch (failure) {
      if (recorder === started) {
        recorder = undefined
        mode.value = 'idle'
      }
      if (!(failure instanceof RecorderError)) toastError(failure)
      else if (failure.code !== 'cancelled') toast.error(failure.message)
    } finally {
      if (recorder === started || !recorder) isStarting = false
    }
  }

  async function finish(use: ClipUse | 'cancel') {
    const ended = recorder
    recorder = undefined
    isStarting = false
    mode.value = 'idle'
    slide.value = level.value = 0
    if (!ended) return
    if (use === 'cancel' || !isSameSession()) {
      ended.cancel()
      return keepClip(null)
    }

    const clip = clipOf(await ended.stop())
    if (clip.durationMs! < SHORTEST_MS || clip.blob.size === 0) {
      toast.info('Zum Aufnehmen das Mikro gedrückt halten – oder kurz antippen und dann sprechen.')
    } else if (clip.blob.size > TEAM_LIMITS.voiceMaxBytes) {
      toast.error('Die Aufnahme ist zu groß (höchstens 5 MB).')
    } else {
      onClip(clip, use)
    }
    keepClip(null)
  }

  /** A finger's tap on the microphone clicks what has come into its place: "Senden", with nothing said yet. */
  const send = () => elapsedMs.value >= SHORTEST_MS && finish('send')

  const discard = () => finish(elapsedMs.value >= SHORTEST_MS ? 'discard' : 'cancel')

  const isHolding = ({ pointerId }: PointerEvent) => mode.value === 'hold' && pointerId === press.id

  function onPointerDown(event: PointerEvent) {
    if (isDisabled() || mode.value !== 'idle' || event.button !== 0) return
    if (isRepeatedPress(event)) return // the microphone takes the place of "Senden"
    press = { id: event.pointerId, x: event.clientX, at: Date.now() }
    ;(event.currentTarget as HTMLElement).setPointerCapture(event.pointerId)
    void begin('hold')
  }

  function onPointerMove(event: PointerEvent) {
    if (isHolding(event)) slide.value = Math.min(0, event.clientX - press.x)
  }

  function onPointerUp(event: PointerEvent) {
    if (!isHolding(event)) return
    if (willCancel.value) void finish('cancel')
    else if (isStarting || Date.now() - press.at < TAP_MS) {
      mode.value = 'locked'
      slide.value = 0
    } else void finish('send')
  }

  function onPointerCancel(event: PointerEvent) {
    if (!isHolding(event)) return
    if (isStarting)
      mode.value = 'locked' // the question for the microphone has taken the finger
    else void finish(willCancel.value ? 'cancel' : 'stage') // a call has taken the finger
  }

  function onKey(event: KeyboardEvent) {
    if ((event.key !== 'Enter' && event.key !== ' ') || event.repeat) return
    event.preventDefault()
    if (mode.value === 'idle' && !isDisabled()) void begin('locked')
  }

  // Whoever opens another screen while talking finds what was said beside the message.
  onScopeDispose(() => void finish(isStarting || willCancel.value ? 'cancel' : 'stage'))

  return {
    elapsedMs,
    level,
    levels,
    slide,
    willCancel,
    finish,
    send,
    discard,
    onPointerDown,
    onPointerMove,
    onPointerUp,
    onPointerCancel,
    onKey,
  }
}
