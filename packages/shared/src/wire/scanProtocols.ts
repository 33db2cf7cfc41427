/** What is looked at before the paper of a scanned batch may go. */
export type ScanCheck = 'vollstaendig' | 'lesbar' | 'rueckseiten' | 'reihenfolge' | 'farbe'

export type PaperAfterScan = 'aufbewahren' | 'zurueckgeben' | 'vernichten'

export interface ScanProtocolDraft {
  name: string
  documentIds: string[]
  /** Counted by hand; 0 when nobody did. */
  paperPages: number
  checks: Partial<Record<ScanCheck, boolean>>
  deviations: string
  paperAfter: PaperAfterScan
  destroyAfter: string | null
}

export interface ScanProtocol {
  id: string
  name: string
  documentCount: number
  scannedPages: number
  scannedAt: string
  /** Pages agree and every check is ticked. */
  qualityOk: boolean
}
