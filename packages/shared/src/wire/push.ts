/** What the user wants to be told of, kept at the server. */
export interface PushPrefs {
  /** IANA name, for the quiet hours. */
  timeZone: string
  /** On or off by the kind of message. */
  types: Record<string, boolean>
  /** Hours from 0 to 23. */
  quiet: { enabled: boolean; start: number; end: number }
}

/** A change names only what it changes, also inside `types` and `quiet`. */
export type PushPrefsChange = Partial<Omit<PushPrefs, 'quiet'> & { quiet: Partial<PushPrefs['quiet']> }>

export interface PushConfig {
  /** The server can send to browsers. */
  available: boolean
  publicKey: string
  /** The server can send to phones. */
  native: { fcm: boolean }
  prefs: PushPrefs
  devices?: unknown[]
  types?: { id: string; label: string }[]
}

export interface SubscriptionBody {
  endpoint: string
  keys: { p256dh: string; auth: string }
  userAgent: string
}
