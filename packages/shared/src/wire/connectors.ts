/** What a personal access token is for: reading by AI programs, or filing from Outlook. */
export type AccessTokenPurpose = 'mcp' | 'outlook'

export interface AccessToken {
  id: string
  name: string
  purpose: AccessTokenPurpose
  /** The first characters of the secret, to tell tokens apart. */
  prefix: string
  createdAt: string
  lastUsedAt: string | null
  revokedAt: string | null
}

/** What came of a delivery that was only a try. */
export interface DeliveryTestResult {
  ok: boolean
  error?: string | null
}

export type ChatKind = 'slack' | 'teams'

/** A channel of the firm's chat that Vandrel reports to, or takes commands from. */
export interface ChatChannel {
  id: string
  kind: ChatKind
  name: string
  events: string[]
  active: boolean
  lastError: string | null
  /** Empty without a webhook. */
  webhookHost: string
  hasCommand: boolean
  /** Where the chat sends its commands, below the server's public address. */
  commandPath: string
}

/** The webhook's address and the secret never come back. */
export interface ChatChannelRequest {
  kind: ChatKind
  name: string
  webhookUrl: string | null
  events: string[]
  commandSecret: string | null
}

export interface ChatChannelList {
  items: ChatChannel[]
  /** Event key to its German label, in the order to show. */
  events: Record<string, string>
  publicUrl: string | null
}

/** The user's own person in the firm's chat. */
export interface ChatLink {
  kind: ChatKind
  externalName: string
}

export interface ChatLinkCode {
  /** What the user types in the chat to link the account. */
  command: string
}

export interface PeppolStatus {
  enabled: boolean
  /** Through whom the firm is connected. */
  provider: string
  missing: string[]
  participantId: string | null
  /** `active` once the id is proven. */
  participantStatus: string
}

export interface PeppolCheck {
  ok: boolean
  schemeLabel?: string | null
  /** Absent when the network's directory was not asked. */
  lookup?: { canReceiveInvoices: boolean } | null
  errors: string[]
  warnings: string[]
}

/** A finished invoice that can be sent. */
export interface PeppolCandidate {
  invoiceId: string
  number: string | null
  title: string
  finalizedAt: string
  sentAt: string | null
}

export interface PeppolMessage {
  id: string
  /** `out` for a sent invoice. */
  direction: string
  counterpartId: string
  createdAt: string
  /** `failed` when it was not delivered. */
  status: string
  error?: string | null
  documentTitle?: string | null
  documentId?: string | null
}
