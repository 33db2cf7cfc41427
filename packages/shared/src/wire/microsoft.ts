/** Microsoft's way to sign in on one device by typing a short code on any other. */
export interface MsDeviceCodeFlow {
  flowId: string
  userCode: string
  verificationUri: string
  /** Seconds between two questions whether the user is through. */
  interval: number
}

export interface MsPending {
  status: 'pending'
}
export interface MsFailure {
  status: 'expired' | 'declined' | 'error'
  message?: string
}
export interface MsLinked {
  status: 'linked'
}

export interface MicrosoftLinkState {
  configured: boolean
  linked: { email: string } | null
}

/** The user's connection to their Microsoft 365 mailbox and calendar. */
export interface MicrosoftIntegration {
  status: 'not_configured' | 'disconnected' | 'pending' | 'connected' | 'reauth' | 'error'
  /** The server has Microsoft 365 set up for the firm. */
  configured: boolean
  message: string
  /** How to set it up, for developers. */
  technicalHint: string
  account: { name: string; email: string } | null
  connectedAt: string | null
  lastSyncAt: string | null
  activeRules: number
  /** A sign-in by code that is under way. */
  pending: { userCode: string; verificationUri: string; expiresAt: string } | null
}

/** A sign-in by code that has just begun. */
export interface MicrosoftConnectStart {
  userCode: string
  verificationUri: string
  /** Seconds. */
  expiresIn: number
  /** Seconds between two polls. */
  interval: number
  message: string
}

export type MicrosoftPollStatus = 'pending' | 'connected' | 'expired' | 'declined' | 'error' | 'not_started'

export interface MicrosoftPoll {
  status: MicrosoftPollStatus
  integration: MicrosoftIntegration
  /** Seconds. */
  retryAfter?: number
  message?: string
}
