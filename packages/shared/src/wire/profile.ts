import type { AppearancePrefs } from '../look/appearance'

export interface ServerProfile {
  role: string | null
  jobs: string[]
  workplaces: string[]
  salutation: 'du' | 'sie'
  inputPreference: 'tippen' | 'sprechen'
  startView: string | null
  /** The values in effect, worked out by the server. */
  hints?: { salutation?: string; startView?: string | null; offlineStock?: unknown }
  onboardedAt?: string | null
  tourDoneAt?: string | null
  [member: string]: unknown
}

export interface SavedAppearance {
  prefs: AppearancePrefs
  /** `null` when never saved. */
  updatedAt: string | null
}

export interface TeamAvatar {
  userId: string
  dataUrl: string
}
