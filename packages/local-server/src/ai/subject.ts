/*
 * Serves the AI settings, the plan with its requests, the savings and the usage report. Settings
 * and plan are handed to aiSettings and budget, and routes that answer a change with the new state
 * read it afresh after storing. The reports are put together here: their days and paper counts are
 * worked out, while calls and costs are fixed zeros. Routes that change the firm's settings or
 * decide on requests pass requireAdmin first; a person's own plan, the savings and the usage can
 * be read without it.
 */
import { addDays, GERMAN_MONTHS, localDayOf, todayIso } from '@vandrel/shared'
import type { AiModels, SavingsReport, UsagePeriod, UsageReport } from '@vandrel/shared/wire/ai'
import type { Session } from '../core/session'
import { requireAdmin, type Subject } from '../core/subject'
import { documentsOf } from '../documents/documents'
import { readInput } from '../http/input'
import { needsAi, notFound } from '../http/refusal'
import {
  aiSettingsOf,
  changeAiSettings,
  readsInBatches,
  resetAiSettings,
  setReadsInBatches,
} from './aiSettings'
import {
  addDemoBudget,
  askForMore,
  budgetOf,
  BY_RULE,
  changeRules,
  decideRequest,
  NOTHING_SPENT,
  quotaOf,
  setEveryone,
  setPerson,
} from './budget'

/**
 * Fixed for every firm: a provider chosen in the settings does not change this answer.
 */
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
  // The period comes straight from the query. A Map knows only the entries put in, whereas
  // indexing the object would also find inherited names such as 'constructor'. Anything unknown
  // gets the month's label.
  return new Map(Object.entries(labels)).get(period ?? '') ?? month
}

/** The days of a period up to today; without one, those of this month. */
function daysOf(period: string | undefined): string[] {
  const today = todayIso()
  // Today is one of the days, so seven days begin six days back and thirty begin 29 back.
  const starts = new Map([
    ['today', today],
    ['7d', addDays(today, -6)],
    ['30d', addDays(today, -29)],
    ['year', `${today.slice(0, 4)}-01-01`],
  ])
  // An unknown period starts on the first of the month, just as periodLabel falls back to the
  // month's name.
  const days = [starts.get(period ?? '') ?? `${today.slice(0, 7)}-01`]
  // Adds one day at a time until today is reached; for 'today' the start is already the end and
  // the list keeps its single day. ISO days sort as text, so `<` is enough.
  while (days.at(-1)! < today) days.push(addDays(days.at(-1)!, 1))
  return days
}

/** Every paper is read by rule, which costs nothing: so there is nothing to save either. */
function savingsOf(session: Session): SavingsReport {
  // One instant serves both the label and the filter, so the two can't fall on either side of
  // midnight.
  const now = new Date()
  const month = todayIso(now).slice(0, 7)
  // The time of creation is turned into a local day before the month is compared, since around
  // midnight its UTC day can belong to another month.
  const read = documentsOf(session).filter(({ createdAt }) => localDayOf(createdAt).startsWith(month)).length
  return {
    month: {
      label: GERMAN_MONTHS[now.getMonth()]!,
      percentWithoutAi: 100,
      withoutAi: read,
      documents: read,
      savedEur: 0,
      byLayout: 0,
    },
    sparMode: readsInBatches(session),
    batch: { pending: 0, submitted: 0, invalid: 0 },
    layouts: [],
  }
}

/** The firm's choices and its budget are kept and hold; without a language model nothing is ever spent. */
export default {
  // requireAdmin stands before the handler in a route's arguments, so it runs before a body is
  // read or anything is stored.
  routes(api) {
    api.get('/ai/models', (c) => c.json(MODELS))

    api.get('/settings/ai', requireAdmin, (c) => c.json(aiSettingsOf(c.var.session)))
    api.put('/settings/ai', requireAdmin, async (c) => {
      changeAiSettings(c.var.session, await readInput(c))
      return c.json(aiSettingsOf(c.var.session))
    })
    api.delete('/settings/ai', requireAdmin, (c) => {
      // The reading mode survives this, although it lies in the same record.
      resetAiSettings(c.var.session)
      return c.json(aiSettingsOf(c.var.session))
    })
    // No handler of its own follows: needsAi gives the answer.
    api.post('/settings/ai/test', requireAdmin, needsAi)

    api.get('/ai/plan', (c) => c.json(quotaOf(c.var.session)))
    api.post('/ai/plan/request', async (c) => {
      askForMore(c.var.session, await readInput(c))
      return c.body(null, 204)
    })

    api.get('/settings/ai-plan', requireAdmin, (c) => c.json(budgetOf(c.var.session)))
    api.put('/settings/ai-plan', requireAdmin, async (c) => {
      changeRules(c.var.session, await readInput(c))
      return c.json(budgetOf(c.var.session))
    })
    api.put('/settings/ai-plan/people', requireAdmin, async (c) => {
      setEveryone(c.var.session, await readInput(c))
      return c.json(budgetOf(c.var.session))
    })
    api.put('/settings/ai-plan/people/:userId', requireAdmin, async (c) => {
      setPerson(c.var.session, c.req.param('userId'), await readInput(c))
      return c.json(budgetOf(c.var.session))
    })
    // Answers without a body, unlike the other plan changes, so a client that shows the budget has
    // to fetch it again.
    api.post('/settings/ai-plan/requests/:id/decide', requireAdmin, async (c) => {
      decideRequest(c.var.session, c.req.param('id'), await readInput(c))
      return c.body(null, 204)
    })

    api.get('/ai/savings', (c) => c.json(savingsOf(c.var.session)))
    api.put('/ai/savings', requireAdmin, async (c) => {
      // Goes into the settings record without touching updatedBy, so the firm's settings still
      // count as the server's if nobody has changed them.
      setReadsInBatches(c.var.session, (await readInput(c)).flag('sparMode'))
      return c.json(savingsOf(c.var.session))
    })
    // savingsOf lists no layouts, so there is no id that could be deleted.
    api.delete('/ai/layouts/:id', requireAdmin, () => {
      throw notFound('Diese Vorlage gibt es nicht mehr.')
    })

    // Label and days come from the same query value and fall back alike, so they describe the same
    // span. Each day gets an entry of zeros, which leaves no gaps in the series.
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
        byDay: daysOf(c.req.query('period')).map((date) => ({ date, calls: 0, tokens: 0, costEur: 0 })),
        byPurpose: [],
        byModel: [],
        byUser: [],
      } satisfies UsageReport),
    )
  },

  addDemo: addDemoBudget,
} satisfies Subject
