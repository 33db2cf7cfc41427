/** A day on which a storage area was too warm or too cold. Days are ISO dates. */
export interface ColdChainDeviation {
  date: string
  tMin: number | null
  tMax: number | null
  /** It was ticked as a deviation when it was entered. */
  marked: boolean
  /** What was done about it is written down. */
  handled: boolean
  documentId: string | null
}

export interface ColdChainArea {
  bereich: string
  /** The range in °C, and the rule that it rests on. */
  soll: { min: number; max: number; basis: string } | null
  readings: number
  deviations: ColdChainDeviation[]
  /** Working days without an entry. */
  missingDays: string[]
}

export interface ColdChainReport {
  /** Every working day has its entry, and no deviation is open. */
  ok: boolean
  areas: ColdChainArea[]
  hinweis: string
}

/** A paper that names one of the batches. */
export interface RecallHit {
  documentId: string
  title: string
  date: string | null
  charges: string[]
  /** Set when it names the product number too. */
  pzn?: string | null
  snippet: string
}

/** What was done about one of the batches before. */
export interface RecallEarlierEntry {
  date: string | null
  artikel: string
  /** The stock was taken out. */
  erledigt: boolean
}

export interface RecallReport {
  pzn: string
  /** Its check digit is right. */
  pznValid: boolean
  hits: RecallHit[]
  earlier: RecallEarlierEntry[]
  hinweis: string
}
