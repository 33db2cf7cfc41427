/** Someone about whom the firm may have stored something. */
export interface PrivacySubject {
  id: string
  /** A colleague, or a contact of the firm. */
  kind: 'member' | 'party'
  name: string
  email?: string | null
  /** Papers of a contact. */
  documents?: number
}

/** Names the person for the report, its export and the erasing. */
export interface PrivacySubjectQuery {
  name: string
  partyIds: string[]
  userId: string | null
}

export interface PrivacyDocument {
  id: string
  title: string
  inTrash: boolean
  /** How it relates to the person. */
  via: string[]
}

export interface PrivacyReport {
  documents: PrivacyDocument[]
  deadlines: number
  tasks: number
}

export interface PrivacyEraseResult {
  results: {
    documentId: string
    title: string
    status: 'trashed' | 'kept'
    /** Why a kept document stays. */
    reason?: string | null
  }[]
  /** A draft of the answer to the person. */
  reply: string
}
