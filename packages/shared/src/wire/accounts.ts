import type { UserRole } from './session'

export interface TwoFactorState {
  enabled: boolean
  /** The firm demands it. */
  required: boolean
  recoveryLeft: number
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

export interface NewStartCode {
  person: AdminPerson
  startCode: { code: string; expiresAt: string }
}
