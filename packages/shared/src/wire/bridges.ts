/** What an import from specialist software found, whether it was taken over or only looked at. */
export interface BridgeImportAnswer<Row> {
  rows: Row[]
  /** Lines or parts that can't be read. */
  errors: string[]
  /** What the user should check. */
  review: string | null
}

/** A rental unit out of a property manager's software. */
export interface PropertyRow {
  objekt: string
  einheit: string
  mieter: string
  flaeche: number | null
  /** What happens to the row, in words. */
  action: string
}

/** A finding or letter out of a surgery's software. */
export interface PracticeRow {
  title: string
  fileName: string
  date: string
  /** Set when the file belongs to a document already. */
  documentId: string | null
  hasContent: boolean
}

/** A file of a public office, with its documents. */
export interface EFileRow {
  betreff: string
  aktenzeichen: string | null
  documents: { title: string; fileName: string; date: string; found: boolean }[]
}
