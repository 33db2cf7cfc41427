export type ShareResourceType = 'document' | 'folder'

export type ShareLinkMode = 'view' | 'view_download' | 'upload'

/** Only `active` links work; `locked` follows too many wrong passwords. */
export type ShareLinkState = 'active' | 'expired' | 'revoked' | 'used_up' | 'locked'

/** A link for somebody outside the firm. */
export interface ShareLink {
  id: string
  recipientLabel: string
  mode: ShareLinkMode
  state: ShareLinkState
  expiresAt: string
  hasPassword: boolean
  /** How often it was opened. */
  uses: number
}

export interface ShareLinkCheck {
  allowed: boolean
  /** Why no link may be made. */
  reason?: string | null
  modes: ShareLinkMode[]
}

export interface ShareLinkRequest {
  resourceType: ShareResourceType
  resourceId: string
  mode: ShareLinkMode
  /** 1, 7, 30 or 90. */
  expiresInDays: number
  recipientLabel: string
  password: string | null
  watermark: boolean
}

export interface CreatedShareLink {
  link: ShareLink
  /** The public path; it is told only here. */
  path: string
}

/** What the recipient of a link learns. While it is `locked`, the server may hold back all the rest. */
export type PublicLinkInfo =
  ({ locked: true } & Partial<SharedResource>) | ({ locked: false } & SharedResource)

export interface SharedResource {
  title: string
  companyName: string
  recipientLabel: string
  expiresAt: string
  /** None where no file is shown. */
  mime: string | null
  /** The link only takes files. */
  canUpload: boolean
  canDownload: boolean
  /** The served file carries the recipient's name and the date. */
  watermark: boolean
}
