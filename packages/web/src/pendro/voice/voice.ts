/* Dictation and reading aloud under one roof. Screens load it with the first press of a microphone. */

export * from '@/stores/speech'
export {
  DICTATION_SOURCES,
  loadVoicePrefs,
  RATE_MAX,
  RATE_MIN,
  setVoicePrefs,
  VOICE_DEFAULTS,
  voicePrefs,
} from '@/stores/speech/voicePrefs'
export { startSpeechRecognition, startVoiceRecording } from './capture'
export {
  canAskWhisperConsent,
  declineWhisperConsent,
  ensureWhisperModel,
  setWhisperConsentHandler,
  whisperDeclined,
} from './consent'
export { startVoiceInput, transcribe } from './dictation'
export { dictationPlan, mayUseRecognizer, serverVoiceStatus, strictVoice } from './dictationPlan'
export {
  deleteWhisper,
  downloadWhisper,
  hasWhisperConsent,
  isWhisperCached,
  refreshWhisperState,
  VoiceConsentError,
  WHISPER_MODELS,
  whisperModel,
  whisperState,
  whisperStateOf,
  whisperSupported,
} from './models/whisper'
