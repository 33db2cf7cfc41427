/** One thing that an outside app may do. */
export interface ConnectScope {
  id: string
  label: string
  description: string
  icon: string
  /** Whether this user can grant it; if not, `reason` says why. */
  available?: boolean
  reason?: string | null
  /** The app can only propose; a person confirms. */
  proposes?: boolean
  alreadyGranted?: boolean
}

/** An app asks for access, and a person has yet to decide. */
export interface ConnectRequest {
  id: string
  client: {
    name: string
    initial: string
    /** Reviewed by the makers of Vandrel. */
    verified: boolean
    privacyUrl?: string | null
  }
  /** The firm forbids outside apps. */
  blocked: boolean
  scopes: ConnectScope[]
  /** Kinds of data that no app ever gets. */
  neverShared: { label: string; icon: string }[]
  /** Where the user returns to. */
  redirectHost: string
}

/** The access that an app holds for one person. */
export interface ConnectGrant {
  id: string
  app: { name: string; initial: string; verified: boolean }
  user: { id: string; name: string }
  scopes: ConnectScope[]
  createdAt: string
  lastUsedAt: string | null
  revokedAt: string | null
}

export interface ConnectGrantList {
  items: ConnectGrant[]
  /** The firm forbids outside apps. */
  blocked: boolean
}

/** A line in the history of a grant. */
export interface ConnectAuditEntry {
  at: string
  label: string
  detail?: string | null
}

/** Something that an app would like to add, and a person must confirm. */
export interface AppProposal {
  id: string
  /** `task`, else a draft for the editor. */
  kind: string
  title: string
  app: string
  detail?: string | null
  dueDate?: string | null
}

/** An app that the firm has registered. */
export interface ConnectClient {
  id: string
  /** Its OAuth client id. */
  clientId: string
  name: string
  verified: boolean
  disabledAt: string | null
}

export interface ConnectClientRequest {
  name: string
  redirectUris: string[]
  website: string | null
  privacyUrl: string | null
  /** The app can keep a secret, and signs in with one. */
  confidential: boolean
}
