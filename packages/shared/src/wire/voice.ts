/** What the server can do with speech. */
export interface VoiceStatus {
  transcribe: { server: boolean }
  tts: { server: boolean }
}

export interface ServerVoice {
  id: string
  label: string
}

export interface ServerVoiceList {
  voices: ServerVoice[]
}

export interface SpeechRequest {
  text: string
  /** Without one the server takes its own choice. */
  voice?: string
  format?: 'ogg' | 'mp3'
}
