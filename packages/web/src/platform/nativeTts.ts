import { isNative } from './environment'

export interface ShellSpeech {
  speak: (options: {
    text: string
    lang: string
    rate: number
    pitch: number
    volume: number
    category: 'playback'
  }) => Promise<void>
  stop: () => Promise<void>
}

const PLUGIN = 'TextToSpeech'

function findPlugin(): ShellSpeech | null {
  try {
    if (!isNative || !window.Capacitor?.isPluginAvailable?.(PLUGIN)) return null
    return (window.Capacitor.Plugins?.[PLUGIN] as ShellSpeech | undefined) ?? null
  } catch {
    return null // an older shell
  }
}

let plugin: ShellSpeech | null | undefined

/** The phone shell's voice; null in browsers, in the desktop app and in a shell that was built without it. */
export const nativeTts = () => (plugin === undefined ? (plugin = findPlugin()) : plugin)
