import type { CONFLICT_HIT_LABELS, CONFLICT_RESULT_LABELS, PARTY_ROLES } from '../law/mandates'

export type PartyRole = (typeof PARTY_ROLES)[number]

export interface PartyEntry {
  name: string
  role: PartyRole
}

export interface ConflictHit {
  severity: keyof typeof CONFLICT_HIT_LABELS
  /** It lies in a case file that the viewer may not see. */
  hidden: boolean
  /** The name of the check that hit. */
  name: string
  matchedName: string
  /** `absender` for the sender of a filed document. */
  foundRole: PartyRole | 'absender'
  case: { aktenzeichen: string | null; name: string; year: number; status: string } | null
}

export type ConflictDecision = 'cleared' | 'refused'

/** Names compared with the firm's case files and senders, for conflicts of interest. */
export interface ConflictCheck {
  id: string
  names: PartyEntry[]
  verdict: keyof typeof CONFLICT_RESULT_LABELS
  decision: ConflictDecision | 'open'
  decidedBy: { name: string } | null
  reason: string | null
  /** The viewer may decide it now. */
  canDecide: boolean
  /** It allows a new case file or a further party. */
  usable: boolean
  hits: ConflictHit[]
  createdAt: string
}
