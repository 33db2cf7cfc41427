/** Owner and admin count as administrators; a guest may not write. */
export type UserRole = 'owner' | 'admin' | 'member' | 'guest'

export interface SessionUser {
  id: string
  name: string
  email: string
  role: UserRole
  /** Opens the developer pages. */
  developer?: boolean
}

export interface SessionTenant {
  id: string
  name: string
  slug: string
  sandbox?: boolean
}

/** The answer of every way to sign in. */
export interface AuthSession {
  token: string
  user: SessionUser
  tenant: SessionTenant
  mustSetup2fa?: boolean
  mustPairDevice?: boolean
}

/** A second step is needed. */
export interface LoginChallenge {
  needsTotp: true
  ticket: string
  /** The user's paired phone must approve this sign-in. */
  app?: AppApproval
  /** `false` when no code may replace the phone. */
  totp?: boolean
}

/** The password was a start code. */
export interface FirstPasswordChallenge {
  mustSetPassword: true
  ticket: string
  firstName: string
  loginName: string
}

export interface AppApproval {
  id: string
  browserToken: string
  /** Shown here, chosen on the phone. */
  number: ChoiceNumber
}

/** Passed back exactly as the server wrote it. */
export type ChoiceNumber = string | number

export interface QrLoginStart {
  id: string
  browserToken: string
  qrText: string
  expiresAt: string
}

export type LoginPollResult =
  | AuthSession
  | { status: 'pending' }
  | { status: 'scanned'; number: ChoiceNumber }
  | { status: 'denied' | 'expired'; message: string }

/** A sign-in elsewhere that waits for this phone. */
export interface AppLoginRequest {
  id: string
  requester: { os: string; browser: string; place: string; at: string }
  newPlace: boolean
  newDevice: boolean
  choices: ChoiceNumber[]
}

export interface LoginApproval {
  deviceId: string
  number: ChoiceNumber
  signature: string
}

export interface PairedDevice {
  id: string
  name: string
  createdAt: string
  lastUsedAt?: string | null
}

export interface PairedDeviceList {
  items: PairedDevice[]
  /** The firm demands that every sign-in is approved on a paired phone. */
  appLoginRequired: boolean
  canRequire?: boolean
}

/** The user's password, or a code of the authenticator app. */
export type Reauthentication = { password: string } | { code: string }

export interface HealthInfo {
  version: string
  /** `postgres`, or anything else for the embedded database. */
  db?: string
  /** `s3`, or anything else for the local disk. */
  storage?: string
  ai: {
    /** `none` without a provider. */
    provider: string
    configured: boolean
    can: Record<'chat' | 'json' | 'vision' | 'embed' | 'transcribe' | 'ocr', boolean>
  }
}

export interface SignupRequest {
  kind: 'privat' | 'firma'
  name: string
  email: string
  password: string
  acceptTerms: true
  /** A field that people never see: only robots fill it. */
  website: string
  /** When the screen was opened, in milliseconds since 1970. */
  startedAt: number
  /** This and the following only for `firma`. */
  company?: string
  sampleData?: boolean
  pack?: string
}
