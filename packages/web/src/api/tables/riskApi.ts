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

/** Decided once: sent again, it would be refused, as if there were nothing to decide. */
const decide = (documentId: string, decision: 'report' | 'resolve', note?: string) =>
  post<RiskCheck>(
    path`/api/risk/${documentId}/${decision}`,
    { note },
    {
      async find() {
        const check = await riskApi.get(documentId)
        return check.status === (decision === 'report' ? 'reported' : 'resolved') ? check : undefined
      },
    },
  ).then(usableRecord)

/** The warning signs of a document that is to be paid. */
export const riskApi = {
  get: (documentId: string, signal?: AbortSignal) =>
    apiRequest<RiskCheck>('GET', path`/api/risk/${documentId}`, { signal }).then(usableRecord),
  /** Blocks the payment. */
  report: (documentId: string, note?: string) => decide(documentId, 'report', note),
  resolve: (documentId: string, note: string) => decide(documentId, 'resolve', note),
}
