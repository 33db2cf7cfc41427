import type { AppearancePrefs } from '../look/appearance'

/** What the assistant may use. */
export interface ProfilePrivacy {
  routines: boolean
  style: boolean
  place: boolean
}

/** What a document with this sign was assigned to. */
export interface LearnedAssignment {
  signal: string
  target: string
  /** The user's own correction taught it. */
  byYou: boolean
}

/** How a person works in one space, and what the assistant knows about them there. */
export interface ServerProfile {
  role: string | null
  jobs: string[]
  workplaces: string[]
  salutation: 'du' | 'sie'
  inputPreference: 'tippen' | 'sprechen'
  /** Without one, the role decides. */
  startView: string | null
  /** The values in effect, worked out by the server. */
  hints?: { salutation?: string; startView?: string | null; offlineStock?: unknown }
  knows?: { label: string; icon: string; value: string }[]
  /** What the person does again and again at the same time of day. */
  habits?: { actionId: string; daypart: string; title: string; count: number }[]
  topActions?: { id: string; title: string; uses: number; favorite: boolean }[]
  /** `items` may hold fewer than `total`. */
  learned?: { total: number; items: LearnedAssignment[] }
  privacy?: ProfilePrivacy
  /** The learned writing style; null when there is none. */
  style?: object | null
  onboardedAt?: string | null
  tourDoneAt?: string | null
}

/** Only what has changed. */
export type ProfileChange = Partial<
  Pick<ServerProfile, 'role' | 'jobs' | 'workplaces' | 'salutation' | 'inputPreference' | 'startView'> & {
    privacy: Partial<ProfilePrivacy>
    onboarded: boolean
    tourDone: boolean
  }
>

export interface SavedAppearance {
  prefs: AppearancePrefs
  /** `null` when never saved. */
  updatedAt: string | null
}

export interface TeamAvatar {
  userId: string
  dataUrl: string
}
