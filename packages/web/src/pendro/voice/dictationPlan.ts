import { recordPacks } from '@vandrel/shared'
import type { VoiceStatus } from '@vandrel/shared/wire/voice'
import { isApiError } from '@/api/errors'
import { onSessionEnd } from '@/api/session'
import { voiceApi } from '@/api/tables/voiceApi'
import { ignoring } from '@/platform/failures'
import { awaitAppliedPacks, currentAppliedPacks } from '@/stores/account/appliedPacks'
import { loadVoicePrefs, voicePrefs } from '@/stores/speech/voicePrefs'
import { isWhisperReady } from './models/whisper'
import { hasSpeechRecognition } from './voiceSupport'

/** Where the next dictation is recognised; `consent` when a speech model has to be allowed first. */
export type DictationPlan = 'browser' | 'device' | 'server' | 'consent'

const STATUS_FRESH_MS = 300_000

let asked: { at: number; status: Promise<VoiceStatus | null> } | undefined
onSessionEnd(() => (asked = undefined))

/** Null when the server didn't answer; that, too, is remembered for a while. */
export function serverVoiceStatus(force = false): Promise<VoiceStatus | null> {
  if (force || !asked || Date.now() - asked.at >= STATUS_FRESH_MS) {
    const answer = voiceApi.status().catch(ignoring(isApiError))
    asked = { at: Date.now(), status: answer.then((status) => status ?? null) }
  }
  return asked.status
}

export const serverTranscribes = async () => (await serverVoiceStatus())?.transcribe?.server === true

/** The firm keeps records of patients, clients or children, as far as its packs are loaded. */
export const strictVoice = () => currentAppliedPacks().some((id) => recordPacks.includes(id))

/** The recognizer's sound leaves the house, so it is only for a firm of which we know that it may. */
export const mayUseRecognizer = async () =>
  hasSpeechRecognition() && (await awaitAppliedPacks()) && !strictVoice()

export async function dictationPlan(): Promise<DictationPlan> {
  await loadVoicePrefs()
  const { dictation } = voicePrefs
  if (dictation === 'server') return 'server'
  if (dictation === 'browser' && (await mayUseRecognizer())) return 'browser'
  if (await isWhisperReady()) return 'device'
  if (dictation === 'device') return 'consent'
  if (await serverTranscribes()) return 'server'
  return dictation === 'auto' && (await mayUseRecognizer()) ? 'browser' : 'consent'
}
