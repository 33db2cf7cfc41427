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
