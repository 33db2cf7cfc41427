import type { SecurityKind, VobNoticeKind } from '../construction/site'

/* Building sites. Days are ISO dates, amounts are euros. */

/** What a building project's record shows of its site. */
export interface BauOverview {
  /** "VOB/B" or "BGB", as it stands in the project's details. */
  contract: string | null
  /** The acceptance of the work, with the last day of the warranty. */
  abnahme: { warrantyEnd: string } | null
  defects: { open: number; overdue: number }
  site: BauSite | null
  /** The address in the project's details. */
  siteText: string
  /** Days with a diary entry, newest first. */
  diaryDays: string[]
  securities: BauSecurity[]
  notices: BauNotice[]
}

export interface BauSite {
  lat: number
  lng: number
  label: string
  /** `device` for the phone's own position. */
  source: string
}

export interface BauWeather {
  text: string
  /** `manual` when a person typed it. */
  source: string
  /** °C */
  tempMin?: number | null
  tempMax?: number | null
  /** mm */
  precipitation?: number | null
  /** The strongest, in km/h. */
  wind?: number | null
}

/** A crew of the firm, or a subcontractor's. */
export interface BauStaffRow {
  name: string
  kind: 'own' | 'sub'
  count: number
  /** Per person. */
  hours: number | null
}

export interface BauDiaryTexts {
  workDone: string
  deliveries: string
  hindrances: string
  notes: string
}

export interface BauDiaryEntry extends BauDiaryTexts {
  /** `null` until the day is saved. */
  id: string | null
  caseId: string
  date: string
  weather: BauWeather | null
  staff: BauStaffRow[]
  photoIds: string[]
  photos: { id: string; title: string }[]
  version: number
  updatedAt: string | null
  /** A blank day, made on the device. */
  draft?: boolean
}

export interface BauDiarySave extends BauDiaryTexts {
  weather?: BauWeather
  staff: BauStaffRow[]
  /** What was dictated since the day was loaded, word for word. */
  dictation: string | null
  photoIds: string[]
  /** Stays the same when the outbox sends a day again, also with newer text. */
  clientId?: string
  /** That of the day with which this was merged: the server refuses it with 409 once somebody has saved a newer one. */
  version?: number
  /** The server may add the day's weather: the device had no network to ask for it. */
  autoWeather?: true
}

export interface BauDiarySaved {
  entry: BauDiaryEntry
  /** The day had no entry before. */
  created: boolean
}

/** A dictated day, sorted into the diary's fields. */
export interface BauDictationFields extends BauDiaryTexts {
  staff: BauStaffRow[]
  weatherText: string
  /** `ai`, or another value when no AI took part. */
  via: string
}

export type BauDefectStatus = 'open' | 'fixed' | 'accepted'

export interface BauDefect {
  id: string
  number: number
  title: string
  location: string
  trade: string
  contractor: string
  /** The server keeps it as a deadline of the project. */
  dueDate: string | null
  overdue: boolean
  status: BauDefectStatus
  /** The letter to the subcontractor, in the editor. */
  noticeDocId: string | null
  /** The subcontractor's invoice. */
  invoice: { id: string; title: string } | null
  /** Withheld from that invoice. */
  retentionAmount: number | null
  photoIds: string[]
}

export interface NewBauDefect {
  title: string
  location: string
  trade: string
  contractor: string
  dueDate: string | null
  /** The server takes each one only once. */
  clientId: string
}

export type BauDefectChange =
  { status: BauDefectStatus } | { invoiceDocumentId: string | null; retentionAmount: number | null }

/** A letter that was made for the project. */
export interface BauNotice {
  id: string
  kind: VobNoticeKind
  title: string
  editorDocId: string | null
  createdAt: string
}

export interface BauNoticeRequest {
  kind: VobNoticeKind
  text: string
  date?: string
  location: string | null
  /** For `nachtrag`: the planned start and the extra cost, net. */
  start?: string | null
  amount?: number | null
  /** For `abnahme`: it has taken place, or it is being demanded. */
  abnahme?: 'erfolgt' | 'verlangt'
  /** For `stundenlohn`: a day that stands for its week. */
  weekOf?: string | null
}

/** What creating the letter enters. */
export interface BauNoticePlan {
  recipient?: string
  deadlines: {
    /** `reminder`; any other value is a deadline. */
    kind: string
    due: string
    title: string
    /** The rule that the date comes from. */
    rule: string
  }[]
}

export interface BauNoticeMade {
  notice: Pick<BauNotice, 'title' | 'editorDocId'>
  plan: BauNoticePlan
}

export interface BauSecurity {
  id: string
  kind: SecurityKind
  label: string
  /** `given`: ours, to be claimed back. `received`: held by us, to be returned. */
  direction: 'given' | 'received'
  /** A bank or an insurer. */
  issuer: string
  amount: number | null
  /** `null` until it follows from the acceptance. */
  returnDue: string | null
  /** A sentence that says how the day is found. */
  returnRule: string
  returnedAt: string | null
  documentId: string | null
}

export type NewBauSecurity = Pick<BauSecurity, 'kind' | 'direction' | 'issuer' | 'amount' | 'returnDue'>

/** How much of an order has been measured. */
export interface AufmassProgress {
  /** The offer or order confirmation that the figures refer to. */
  offerId: string
  offers: {
    id: string
    /** `angebot`; any other value is an order confirmation. */
    billingType: string
    number: string | null
    title: string
    net: number
  }[]
  /** The filled in measurement sheets. */
  sources: { id: string; title: string }[]
  measured: unknown[]
  progress: {
    percent: number
    measuredNet: number
    offerNet: number
    lines: { description: string; measured: number; offered: number | null; unit: string; total: number }[]
    /** Measured lines that match no position of the offer. */
    unmatched: { text: string }[]
  } | null
}

export type AufmassInvoiceType = 'abschlagsrechnung' | 'schlussrechnung'

export interface BauSubcontractor {
  partyId: string
  name: string
  /** Exemption from the tax deduction for building work. */
  certificate: {
    status: 'valid' | 'expiring' | 'expired' | 'missing'
    validUntil: string | null
    documentId: string | null
  }
  /** How many documents came from them. */
  invoices: number
}

/** A device that has to be inspected again and again. */
export interface BauDevice {
  id: string
  name: string
  ident: string | null
  checkKind: string
  /** 1 to 120 */
  intervalMonths: number
  nextDue: string | null
  overdue: boolean
}
