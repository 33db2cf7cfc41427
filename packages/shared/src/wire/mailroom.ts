/** What points a paper to a department, which is a group of people. */
export interface DistributionRule {
  id: string
  groupName: string
  stichwoerter: string[]
  docTypes: string[]
}

export interface Department {
  groupId: string
  groupName: string
}

/** A new paper, and for whom it seems to be. */
export interface MailSuggestion extends Department {
  documentId: string
  title: string
  createdAt: string
  grund: string
  /** The passage that led there. */
  quote: string | null
  alternativen: Department[]
}

export type StationKind = 'group' | 'user'

export interface CirculationStation {
  kind: StationKind
  id: string
  name: string
  /** `wartet`, `offen`, `mitgezeichnet` or `abgelehnt`. */
  status: string
}

/** A draft on its way through people who must each agree. */
export interface Circulation {
  id: string
  documentId: string
  title: string
  status: 'laeuft' | 'mitgezeichnet' | 'abgelehnt' | 'abgebrochen'
  stationen: CirculationStation[]
  /** The place of the station that decides now. */
  aktuell: number
  /** That station has decided. */
  weiterMoeglich: boolean
}

export interface CitizenRequest {
  submissionId: string
  betreff: string | null
  name: string
  email: string | null
  anliegen: string
  createdAt: string
  answeredAt: string | null
}

/** How a sentence could be plainer. */
export interface PlainLanguageHint {
  text: string
}

export interface ReplyDraft {
  subject: string
  text: string
  hinweise: PlainLanguageHint[]
}

/** What a check of a reply answers: to whom it would go. */
export interface ReplyCheck {
  hinweise: PlainLanguageHint[]
  to: string
}
