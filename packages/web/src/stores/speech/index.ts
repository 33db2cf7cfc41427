/* Reading aloud. Screens load it when the first answer is to be read. */

export { nativeTts } from '@/platform/nativeTts'
export { canSpeakOnDevice, deviceVoices, deviceVoicesSelectable, onDeviceVoicesChange } from './deviceVoice'
export { isSpeaking, speak, speechState, stopSpeaking, type SpeakOptions } from './queue'
export { createSpeechReader } from './reader'
export { sentenceEnd, sentenceEnds, speakableText, splitForSpeech } from './sentences'
