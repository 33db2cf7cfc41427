/*
 * Plays one voice message and mirrors the state of its audio element in refs. Toggling and seeking
 * both go through `load`, which fetches the recording and opens the element once; from then on the
 * element's events write position, duration and the playing state. The bars come from given peaks,
 * or from a seed until the recording has been decoded. A variable outside the function is shared
 * by all players, so that starting one pauses the other.
 */
import { waveformFromSamples, waveformFromSeed } from '@vandrel/shared'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { explainFailure } from '@/api/errors'
import { decodeToMono16k } from '@/pendro/voice/samples'
import { cachedAttachmentBlob } from '../store/attachmentCache'

export interface VoiceSource {
  attachmentId?: string
  blob?: Blob
  durationMs?: number
  peaks?: readonly number[]
}

const SPEEDS = [1, 1.5, 2]
const STEP_S = 5
const DECODED_RATE = 16_000

/** Only one voice message is heard at a time. */
let heard: HTMLAudioElement | undefined

/** Plays a voice message, which is fetched when it is first asked for. */
export function useVoicePlayer(source: () => VoiceSource) {
  const isPlaying = ref(false)
  const isLoading = ref(false)
  const error = ref('')
  const position = ref(0)
  // Read once, in seconds; 0 means unknown until decoding or the element tells the length.
  const duration = ref((source().durationMs ?? 0) / 1000)
  const speed = ref(1)
  const bars = shallowRef<readonly number[]>([])
  const progress = computed(() => (duration.value > 0 ? Math.min(1, position.value / duration.value) : 0))

  watch(
    () => source().peaks,
    (peaks) => {
      // The seeded bars only fill an empty drawing, so peaks that vanish later don't replace what
      // is already shown.
      if (peaks?.length) bars.value = peaks
      else if (bars.value.length === 0) bars.value = waveformFromSeed(source().attachmentId ?? 'lokal')
    },
    { immediate: true },
  )

  let audio: HTMLAudioElement | undefined
  let url: string | undefined
  // Checked after each wait, since the scope may have ended in the meantime.
  let isGone = false

  /** What can't be decoded can often be played all the same. */
  async function draw(recording: Blob) {
    const samples = await decodeToMono16k(recording).catch(() => null)
    if (!samples || isGone) return
    bars.value = waveformFromSamples(samples)
    // 48,000 samples at 16,000 a second make 3 seconds.
    if (!duration.value) duration.value = samples.length / DECODED_RATE
  }

  function open(recording: Blob) {
    url = URL.createObjectURL(recording)
    const opened = new Audio(url)
    opened.preload = 'auto'
    opened.playbackRate = speed.value
    opened.onplay = () => {
      if (heard !== opened) heard?.pause()
      heard = opened
      isPlaying.value = true
    }
    opened.onpause = () => (isPlaying.value = false)
    opened.ontimeupdate = () => (position.value = opened.currentTime)
    // Back at the start, so that the next play begins anew.
    opened.onended = () => (position.value = opened.currentTime = 0)
    opened.ondurationchange = () => {
      // A browser recording may report Infinity, which would hold the progress at 0.
      if (Number.isFinite(opened.duration) && opened.duration > 0) duration.value = opened.duration
    }
    return opened
  }

  async function load(): Promise<HTMLAudioElement | undefined> {
    // A second call during the fetch gets undefined and does nothing, so the recording isn't
    // fetched twice.
    if (audio || isLoading.value) return audio
    isLoading.value = true
    error.value = ''
    try {
      const { blob, attachmentId, peaks } = source()
      const recording = blob ?? (attachmentId ? await cachedAttachmentBlob(attachmentId) : null)
      // Opening it now would create an object URL after the cleanup that revokes it has run.
      if (isGone) return undefined
      if (!recording) {
        error.value = 'Keine Aufnahme gefunden.'
        return undefined
      }
      if (!peaks?.length) void draw(recording)
      return (audio = open(recording))
    } catch (failure) {
      error.value = explainFailure(failure)
      return undefined
    } finally {
      isLoading.value = false
    }
  }

  async function toggle() {
    if (isPlaying.value) return audio?.pause()
    const loaded = await load()
    await loaded?.play().then(
      () => (error.value = ''),
      (failure: unknown) => {
        const name = failure instanceof DOMException ? failure.name : ''
        if (name === 'AbortError') return // pausing it before it has begun is no failure
        // Phones play only within a tap, and this one has fetched it.
        error.value =
          name === 'NotAllowedError' ? 'Geladen – tipp noch einmal.' : 'Abspielen geht gerade nicht.'
      },
    )
  }

  async function seek(seconds: number) {
    const loaded = await load()
    if (!loaded || !(duration.value > 0)) return
    // Steps past either end are clamped: 5 seconds on from 58 in a recording of 60 stop at 60.
    position.value = loaded.currentTime = Math.min(duration.value, Math.max(0, seconds))
  }

  function changeSpeed() {
    // After 2 the index wraps, (2 + 1) % 3 = 0, and the speed is 1 again.
    speed.value = SPEEDS[(SPEEDS.indexOf(speed.value) + 1) % SPEEDS.length]!
    if (audio) audio.playbackRate = speed.value
  }

  onScopeDispose(() => {
    isGone = true
    audio?.pause()
    if (heard === audio) heard = undefined
    if (url) URL.revokeObjectURL(url)
  })

  return {
    isPlaying,
    isLoading,
    error,
    position,
    duration,
    speed,
    bars,
    progress,
    toggle,
    changeSpeed,
    seekTo: (fraction: number) => seek(fraction * duration.value),
    step: (direction: 1 | -1) => seek(position.value + direction * STEP_S),
  }
}
