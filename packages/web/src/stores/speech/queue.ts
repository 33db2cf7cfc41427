/*
 * Lets one text at a time be heard while the others wait in `speechQueue`. `speak` cuts a text
 * into chunks and appends a job; the job at the head runs in `speakFirst`, which then starts the
 * next one. A job's `finish` is called by whoever takes it out of the queue, `speakFirst` or
 * `stopSpeaking`, so its promise and its `onEnd` settle once.
 */
import { readonly, shallowReactive } from 'vue'
import { onSessionEnd } from '@/api/session'
import { reportFault } from '@/platform/failures'
import { loadVoicePrefs, voicePrefs, type SpeechEngine } from './voicePrefs'
import { canSpeakOnDevice, speakOnDevice, type VoiceOptions } from './deviceVoice'
import { splitForSpeech } from './sentences'
import { isServerVoiceBlocked, speakOnServer } from './serverVoice'

export interface SpeakOptions extends VoiceOptions {
  engine?: SpeechEngine
  /** Called once when the text is over: spoken, failed or dropped. */
  onEnd?: () => void
}

interface SpeechJob {
  chunks: string[]
  options: SpeakOptions
  stopper: AbortController
  finish: (wasHeardOut: boolean) => void
}

const SILENT = { speaking: false, engine: null }

const state = shallowReactive<{ speaking: boolean; engine: SpeechEngine | null }>({ ...SILENT })

/** The first job is the one that speaks. */
const speechQueue: SpeechJob[] = []

export const speechState = readonly(state)

export const isSpeaking = () => state.speaking

/**
 * A blocked server overrides the wish: the result is then 'device' even where the device can't
 * speak, and `speakOnDevice` returns at once.
 */
export function chooseSpeechEngine(wish: SpeechEngine = voicePrefs.readAloud): SpeechEngine {
  return !isServerVoiceBlocked() && (wish === 'server' || !canSpeakOnDevice()) ? 'server' : 'device'
}

async function perform({ chunks, options, stopper: { signal } }: SpeechJob) {
  await loadVoicePrefs()
  if (signal.aborted) return
  const engine = (state.engine = chooseSpeechEngine(options.engine))
  await (engine === 'server' ? speakOnServer : speakOnDevice)(chunks, options, signal)
}

async function speakFirst() {
  const job = speechQueue[0]
  if (!job) return void Object.assign(state, SILENT)
  state.speaking = true
  await perform(job).catch(reportFault)
  // A new text may already stand first, and the shift below would drop it unheard.
  if (job !== speechQueue[0]) return // stopped meanwhile
  speechQueue.shift()
  // Comes before `finish`: an `onEnd` that calls `speak` on an empty queue starts that job itself,
  // and a later `speakFirst` would start it twice.
  void speakFirst()
  job.finish(true)
}

/** Reads the text aloud when its turn has come. Never fails; false when `stopSpeaking` has cut it short. */
export function speak(text: string, options: SpeakOptions = {}): Promise<boolean> {
  return new Promise((resolve) => {
    function finish(wasHeardOut: boolean) {
      resolve(wasHeardOut)
      try {
        options.onEnd?.()
      } catch (fault) {
        reportFault(fault) // the other jobs must still end
      }
    }

    const chunks = splitForSpeech(text)
    if (chunks.length === 0) return finish(true)
    speechQueue.push({ chunks, options, stopper: new AbortController(), finish })
    if (speechQueue.length === 1) void speakFirst()
  })
}

export function stopSpeaking() {
  // Emptied before anything else, so that a `speak` from within an `onEnd` begins a fresh queue.
  const jobs = speechQueue.splice(0)
  jobs[0]?.stopper.abort()
  Object.assign(state, SILENT)
  for (const job of jobs) job.finish(false)
}

onSessionEnd(stopSpeaking)
