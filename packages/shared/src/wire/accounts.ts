import type { UserRole } from './session'

export interface TwoFactorState {
  enabled: boolean
  /** The firm demands it. */
  required: boolean
  recoveryLeft: number
}

/** What an authenticator app needs for the account. It lives only while it is shown. */
export interface TwoFactorEnrolment {
  /** The shared secret as base32 text, for typing. */
  secret: string
  /** The same as a link that opens the app. */
  otpauth: string
}

export interface AdminPerson {
  userId: string
  name: string
  role: UserRole
  loginName: string | null
  email: string | null
  hasEmail: boolean
  isMe: boolean
  lastSeenAt: string | null
  startCodeExpiresAt: string | null
  accessUntil: string | null
}

/** Opens an account once, until its owner has chosen a password. */
export interface StartCode {
  code: string
  expiresAt: string
}

export interface NewStartCode {
  person: AdminPerson
  startCode: StartCode
}
