import type { UserRole } from './session'

export interface FirmMember {
  userId: string
  name: string
  email: string | null
  role: UserRole
  isMe: boolean
}

/** An open invitation to the firm. */
export interface Invitation {
  id: string
  /** Null when whoever has the link may come. */
  email: string | null
  role: UserRole
  expiresAt: string
}

export interface InvitationRequest {
  email: string | null
  role: UserRole
  /** The last day on which the invited person may work here. */
  accessUntil?: string
  sendMail?: true
}

export interface InviteResult {
  invite: Invitation
  /** Where the link leads. It is told only here. */
  path: string
  mailed: boolean
}

/** What an invitation tells whoever has its link. */
export interface InvitationPreview {
  /** May be empty. */
  invitedBy: string
  tenantName: string
  role: UserRole
  /** Empty for an invitation that is only a link. */
  email: string
  /** The address has an account already. */
  accountExists: boolean
}

export interface InvitationAcceptance {
  /** Only when the invitation has none. */
  email?: string
  /** Only for a new account. */
  name?: string
  password: string
}

export interface PeopleGroup {
  id: string
  name: string
  members: { userId: string; name: string }[]
}

export interface MyPersonSettings {
  /** A mail in the morning on days when something is due. */
  digestMail: boolean
  standInId: string | null
}

/** Who covers for a colleague that is away today, and what was open for that colleague. */
export interface StandInEntry {
  absentId: string
  absentName: string
  standInId: string
  standInName: string
  /** The last day of the absence. */
  until: string
  openTasks: number
  pendingApprovals: number
}

export interface PersonRights {
  person: { roleText: string }
  folders: { visible: number; hidden: number; restricted: { id: string; name: string; visible: boolean }[] }
  groups: string[]
  twoFactor: boolean
  accessUntil: string | null
  standInId: string | null
}

/** What another person would see. */
export interface ViewAsResult {
  documentCount: number
  query: string
  folders: unknown[]
  documents: { id: string; title: string }[]
}

export interface HandoverItem {
  id: string
  title: string
  detail?: string
}

type HandoverLists = Record<
  'tasks' | 'approvals' | 'deadlines' | 'folders' | 'rules' | 'groups' | 'standIns',
  HandoverItem[]
>

export interface HandoverPreview extends HandoverLists {
  inventory?: HandoverItem[]
  total: number
  /** Given in conversations; they can't be handed over. */
  personalApprovals: number
}

export type ReviewStatus = 'pending' | 'approved' | 'rejected' | 'cancelled'

export interface DocumentReview {
  id: string
  status: ReviewStatus
  targetKind: string
  targetName: string
  decidedAt?: string
  comment?: string
}

/** Reading access to a closed folder, for 24 hours. */
export interface EmergencyAccess {
  id: string
  folderId: string
  folderName: string
  user: { name: string }
  reason: string
  createdAt: string
  expiresAt: string
  active: boolean
}
