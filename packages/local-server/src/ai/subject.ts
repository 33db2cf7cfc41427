import { GERMAN_MONTHS } from '@vandrel/shared'
import type { AiModels, UsagePeriod, UsageReport } from '@vandrel/shared/wire/ai'
import type { AiQuota, TierOffer } from '@vandrel/shared/wire/aiPlan'
import type { Subject } from '../core/subject'
import { needsAi } from '../http/refusal'

const BY_RULE: TierOffer = { label: 'Feste Regeln', estimateEurPerAnswer: 0 }
const NOTHING_SPENT = 'Auf diesem Rechner antwortet Pendro nach festen Regeln. Das kostet nichts.'

const MODELS: AiModels = {
  provider: 'none',
  configured: false,
  assistant: { label: BY_RULE.label, model: '' },
  choices: [],
  default: 'fast',
  allowChoice: false,
}

function periodLabel(period: string | undefined, now: Date) {
  const month = `${GERMAN_MONTHS[now.getMonth()]} ${now.getFullYear()}`
  const labels: Record<UsagePeriod, string> = {
    today: 'Heute',
    '7d': 'Letzte 7 Tage',
    '30d': 'Letzte 30 Tage',
    month,
    year: String(now.getFullYear()),
  }
  return new Map(Object.entries(labels)).get(period ?? '') ?? month
}

/** Without a language model nothing is spent, and there is nothing to choose or to ask for. */
export default {
  routes(api) {
    api.get('/ai/models', (c) => c.json(MODELS))

    api.get('/ai/plan', (c) => {
      const now = new Date()
      return c.json({
        person: { spentEur: 0, limitEur: null, percent: null, state: 'ok' },
        company: { percent: null, state: 'ok' },
        warnPercent: 80,
        resetsAt: new Date(Date.UTC(now.getFullYear(), now.getMonth() + 1)).toISOString(),
        blockedBy: null,
        message: null,
        note: NOTHING_SPENT,
        admins: [],
        canRequestMore: false,
        openRequestId: null,
        fast: BY_RULE,
        complex: { ...BY_RULE, allowed: false, blockedReason: null },
        showAnswerCost: false,
      } satisfies AiQuota)
    })

    api.post('/ai/plan/request', needsAi)

    api.get('/usage', (c) =>
      c.json({
        period: { label: periodLabel(c.req.query('period'), new Date()) },
        budget: null,
        totals: {
          calls: 0,
          tokens: 0,
          inputTokens: 0,
          outputTokens: 0,
          costEur: 0,
          costUsd: null,
          localCalls: 0,
        },
        note: NOTHING_SPENT,
        byDay: [],
        byPurpose: [],
        byModel: [],
        byUser: [],
      } satisfies UsageReport),
    )
  },
} satisfies Subject
