/** Who works on a target right now, and which blocks they hold. */
export interface EditPresence {
  target: string
  editors: { userId: string; name: string; since: string; block: string | null }[]
  /** A lock without a name is not valid. */
  locks: { block: string; userId: string; name?: string | null }[]
  /** Tells of a refused lock, in a form of the server's choice. */
  denied?: unknown
}

export interface PresenceHeartbeat {
  block?: string | null
  lock?: boolean
  leave?: true
}
