import type {
  AiBudgetAdmin,
  AiBudgetRules,
  AiQuota,
  PersonAiLimits,
  QuotaDecision,
} from '@vandrel/shared/wire/aiPlan'
import { apiRequest } from '../client'
import { path } from '../path'
import { post, type Find } from '../post'
import { usableRecord } from '../usableAnswer'

const saveBudget = (address: string, body: object) =>
  apiRequest<AiBudgetAdmin>('PUT', address, { body }).then(usableRecord)

/** A person's allowance of AI requests, and the firm's budget behind it. */
export const aiPlanApi = {
  quota: (signal?: AbortSignal) => apiRequest<AiQuota>('GET', '/api/ai/plan', { signal }).then(usableRecord),
  requestMore: (request: { note?: string } = {}) => post<unknown>('/api/ai/plan/request', request, 'same'),

  admin: (signal?: AbortSignal) =>
    apiRequest<AiBudgetAdmin>('GET', '/api/settings/ai-plan', { signal }).then(usableRecord),
  update: (changed: Partial<AiBudgetRules>) => saveBudget('/api/settings/ai-plan', changed),
  /** With null everybody shares the firm's requests. */
  setEveryone: (monthlyEur: number | null) => saveBudget('/api/settings/ai-plan/people', { monthlyEur }),
  setPerson: (userId: string, limits: PersonAiLimits) =>
    saveBudget(path`/api/settings/ai-plan/people/${userId}`, limits),
  /** Taken once: sent again, it would be refused as if a colleague had been faster. `taken` looks whether it was. */
  decide: (requestId: string, decision: QuotaDecision, taken: Find<unknown>) =>
    post(path`/api/settings/ai-plan/requests/${requestId}/decide`, decision, taken),
}
