import { nativeTts, type ShellSpeech } from '@/platform/nativeTts'
import { voicePrefs } from './voicePrefs'

export interface VoiceOptions {
  rate?: number
  /** The name of one of the device's voices, or the id of one of the server's. */
  voice?: string
}

const LANGUAGE = 'de-DE'

const synthesis = (): SpeechSynthesis | undefined => globalThis.speechSynthesis

/** What wasn't begun by then never will be, and doesn't tell. */
const SILENT_MS = 1000

/** Browsers forget an utterance that nobody holds, and then never tell that it has ended. */
const heldUtterances = new Set<SpeechSynthesisUtterance>()

export const canSpeakOnDevice = () => !!(nativeTts() ?? synthesis())

export const deviceVoicesSelectable = () => !!synthesis() && !nativeTts()

/** The German ones. They may come late: see `onDeviceVoicesChange`. */
export function deviceVoices(): SpeechSynthesisVoice[] {
  try {
    return (synthesis()?.getVoices() ?? []).filter(({ lang }) => /^de($|[-_])/i.test(lang))
  } catch {
    return [] // some web views have the interface without a service behind it
  }
}

export function onDeviceVoicesChange(listener: () => void): () => void {
  synthesis()?.addEventListener?.('voiceschanged', listener)
  return () => synthesis()?.removeEventListener?.('voiceschanged', listener)
}

export function pickDeviceVoice(name?: string): SpeechSynthesisVoice | undefined {
  const voices = deviceVoices()
  return voices.find((voice) => voice.name === name) ?? voices.find((voice) => voice.default) ?? voices[0]
}

const sayInShell = (shell: ShellSpeech, text: string, rate: number) =>
  shell.speak({ text, lang: LANGUAGE, rate, pitch: 1, volume: 1, category: 'playback' }).then(
    () => true,
    () => false,
  )

function sayInBrowser(text: string, rate: number, voiceName: string): Promise<void> {
  const utterance = Object.assign(new SpeechSynthesisUtterance(text), { lang: LANGUAGE, rate })
  const voice = pickDeviceVoice(voiceName)
  if (voice) utterance.voice = voice
  heldUtterances.add(utterance)
  return new Promise<void>((resolve) => {
    utterance.onend = utterance.onerror = () => resolve()
    synthesis()?.speak(utterance)
    setTimeout(() => {
      const { speaking, pending } = synthesis() ?? {}
      if (speaking === false && pending === false) resolve()
    }, SILENT_MS)
  }).finally(() => heldUtterances.delete(utterance))
}

/** Speaks the chunks in turn, until `signal` aborts. */
export async function speakOnDevice(chunks: readonly string[], options: VoiceOptions, signal: AbortSignal) {
  if (!canSpeakOnDevice()) return
  const { rate = voicePrefs.rate, voice = voicePrefs.deviceVoice } = options
  const shell = nativeTts()
  const silence = () => (shell ? void shell.stop().catch(() => {}) : synthesis()?.cancel())

  signal.addEventListener('abort', silence)
  try {
    for (const chunk of chunks) {
      if (signal.aborted) return
      if (!shell) await sayInBrowser(chunk, rate, voice)
      else if (!(await sayInShell(shell, chunk, rate))) return
    }
  } finally {
    signal.removeEventListener('abort', silence)
  }
}
