export type ApiKeyScope = 'read' | 'upload'

export interface ApiKey {
  id: string
  name: string
  /** The first characters of the secret, to tell keys apart. */
  prefix: string
  scope: ApiKeyScope
  lastUsedAt: string | null
  revokedAt: string | null
}

export interface Webhook {
  id: string
  url: string
  events: string[]
  active: boolean
  lastError: string | null
}

export interface WebhookList {
  items: Webhook[]
  /** Event key to its German label, in the order to show. */
  events: Record<string, string>
}

export type AccountingProvider = 'lexware' | 'sevdesk'

export interface AccountingConnection {
  provider: AccountingProvider
  /** The part before " · " is the short name. */
  label: string
  connected: boolean
  lastError: string | null
}
