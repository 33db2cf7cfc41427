import { onScopeDispose, ref } from 'vue'
import { errorMessage, isApiError, isNetworkFailure } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { api } from '@/api/tables/api'
import type { VoiceRecording } from '@/pendro/voice/capture'
import { canCaptureVoice, recordingFileName, VoiceError } from '@/pendro/voice/voiceSupport'
import { latest, type Run } from '@/platform/latest'
import { useOfflineStore } from '@/stores/offline'
import { useSettingsStore } from '@/stores/settings'
import { toastError, useToast } from '@/stores/toasts'

export type AskVoiceState = 'idle' | 'recording' | 'transcribing'

/** Anything smaller holds no word. */
const LEAST_AUDIO_BYTES = 1500

/** Learned by one bar for all, until the page is loaded again. */
let serverCannotTranscribe = false

const loadVoice = () => import('@/pendro/voice/voice')

/** The microphone of an ask bar. The server writes down what was said; where it can't, the device's recognizer does. */
export function useAskVoice(onText: (text: string) => void) {
  const offline = useOfflineStore()
  const settings = useSettingsStore()
  const toast = useToast()

  const state = ref<AskVoiceState>('idle')
  const level = ref(0)
  const seconds = ref(0)
  const interim = ref('')

  /** Whatever arrives for a turn that has ended is dropped. */
  const turns = latest()
  /** Ends the listening, and with that leads to its text. Set from the press on. */
  let finishTurn: (() => unknown) | null = null
  let clock: ReturnType<typeof setInterval> | undefined

  function reset() {
    turns.cancel()
    clearInterval(clock)
    finishTurn = null
    level.value = 0
    interim.value = ''
    state.value = 'idle'
  }
  onScopeDispose(reset)
  onSessionEnd(reset)

  function showRecording(finish: () => unknown) {
    finishTurn = finish
    state.value = 'recording'
    seconds.value = 0
    clock = setInterval(() => (seconds.value += 1), 1000)
  }

  /** Waits for what the user says, and lets the server write it down. Null when there is nothing to take. */
  async function hearByServer(turn: Run): Promise<string | null> {
    const voice = await loadVoice()
    if (!turn.isCurrent()) return null
    voice.stopSpeaking() // or the question would hold the last answer
    const recording = await voice.startVoiceRecording({
      onLevel: (value) => (level.value = value),
      onAutoStop: () => finishTurn?.(),
    })
    await new Promise<void>((resolve) => {
      if (!turn.isCurrent()) return resolve()
      turn.signal.addEventListener('abort', () => resolve())
      showRecording(resolve)
    })
    if (turn.isCurrent()) return transcribe(recording, turn)
    recording.cancel()
    return null
  }

  async function transcribe(recording: VoiceRecording, turn: Run): Promise<string | null> {
    state.value = 'transcribing'
    const audio = await recording.stop()
    if (audio.size < LEAST_AUDIO_BYTES) {
      toast.info('Ich habe nichts gehört. Halte das Mikrofon etwas näher und sprich los.')
      return null
    }
    try {
      return (
        (await api.voice.transcribe(audio, recordingFileName(recording.mimeType), turn.signal)).text ?? ''
      )
    } catch (failure) {
      if (isApiError(failure) && failure.status === 501) serverCannotTranscribe = true
      else if (!isNetworkFailure(failure)) throw failure
      toast.info(
        (await (await loadVoice()).mayUseRecognizer())
          ? 'Der Server kann Sprache gerade nicht auswerten. Tippe noch einmal aufs Mikrofon – dann hört Dein Gerät zu.'
          : errorMessage(failure),
      )
      return null
    }
  }

  async function hearByDevice(turn: Run): Promise<string | null> {
    const voice = await loadVoice()
    // The recognizer sends the sound to the browser's maker, which some trades must not.
    if (!(await voice.mayUseRecognizer()))
      throw new VoiceError(
        'unsupported',
        'Spracheingabe geht hier leider nicht. Tippe Deine Frage einfach ein.',
      )
    if (!turn.isCurrent()) return null
    voice.stopSpeaking()
    const listening = voice.startSpeechRecognition({
      onInterim: (text) => turn.isCurrent() && (interim.value = text),
    })
    if (!listening) throw new VoiceError('unsupported', 'Spracheingabe geht hier leider nicht.')
    turn.signal.addEventListener('abort', () => listening.abort())
    showRecording(() => listening.stop())
    return listening.result
  }

  const canServerHear = () =>
    canCaptureVoice() && offline.online && !serverCannotTranscribe && settings.canTranscribe !== false

  async function listen() {
    const turn = turns.start()
    finishTurn = () => {} // a second press while the microphone starts does nothing
    try {
      const heard = await (canServerHear() ? hearByServer(turn) : hearByDevice(turn))
      if (!turn.isCurrent() || heard === null) return
      if (heard.trim()) onText(heard.trim())
      else toast.info('Ich habe nichts verstanden. Versuch es noch einmal.')
    } catch (failure) {
      if (!turn.isCurrent()) return
      if (failure instanceof VoiceError) toast.error(failure.message)
      else toastError(failure)
    } finally {
      if (turn.isCurrent()) reset()
    }
  }

  /** Starts listening, or finishes it. */
  const toggle = () => void (finishTurn ?? listen)()

  return { state, level, seconds, interim, toggle, cancel: reset }
}
