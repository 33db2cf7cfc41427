import type { RiskCheck, RiskLevel } from '@vandrel/shared/wire/risk'
import { apiRequest } from '../client'
import { path } from '../path'
import { post } from '../post'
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
    post<RiskCheck>(path`/api/risk/${documentId}/report`, { note }, 'same').then(usableRecord),
  resolve: (documentId: string, note: string) =>
    post<RiskCheck>(path`/api/risk/${documentId}/resolve`, { note }, 'same').then(usableRecord),
}
