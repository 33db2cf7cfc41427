import type { RiskCheck, RiskLevel } from '@vandrel/shared/wire/risk'
import { apiRequest } from '../client'
import { path } from '../path'
import { usableRecord } from '../usableAnswer'

export const riskLevelLabels: Readonly<Record<RiskLevel, string>> = {
  none: 'Keine Warnzeichen gefunden',
  low: 'Kleiner Hinweis',
  medium: 'Bitte genauer ansehen',
  high: 'Vorsicht – vor Zahlung prüfen',
}

/** The warning signs of a document that is to be paid. */
export const riskApi = {
  get: (documentId: string, signal?: AbortSignal) =>
    apiRequest<RiskCheck>('GET', path`/api/risk/${documentId}`, { signal }).then(usableRecord),
  /** Blocks the payment. */
  report: (documentId: string, note?: string) =>
    apiRequest<RiskCheck>('POST', path`/api/risk/${documentId}/report`, { body: { note } }).then(
      usableRecord,
    ),
  resolve: (documentId: string, note: string) =>
    apiRequest<RiskCheck>('POST', path`/api/risk/${documentId}/resolve`, { body: { note } }).then(
      usableRecord,
    ),
}
