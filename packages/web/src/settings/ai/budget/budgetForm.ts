import { AI_BUDGET_LIMITS, aiEurToRequests, readEuros } from '@vandrel/shared'
import type {
  AiBudgetPolicy,
  AiBudgetRules,
  PersonAiLimits,
  PersonAiUsage,
} from '@vandrel/shared/wire/aiPlan'
import { formatCount } from '@/platform/usageFormat'

export interface BudgetForm extends Omit<AiBudgetRules, 'defaultPersonEur' | 'splitEvenly'> {
  /** Euros as typed; empty for no limit of one's own. */
  personEur: string
}

const COPIED = ['limitMode', 'warnPercent', 'complexFor', 'autoComplex', 'showAnswerCost'] as const

const euroText = (eur: number | null) => (eur === null ? '' : String(eur).replace('.', ','))

export function budgetForm(policy: AiBudgetPolicy): BudgetForm {
  const { defaultPersonEur, limitMode, warnPercent, complexFor, autoComplex, showAnswerCost } = policy
  return {
    personEur: euroText(defaultPersonEur),
    limitMode,
    warnPercent,
    complexFor,
    autoComplex,
    showAnswerCost,
  }
}

/** Euros to the cent; null for an empty field, NaN for what is no amount. */
export function parseEuroField(text: string): number | null {
  const amount = readEuros(text)
  return amount === null ? null : Math.round(amount * 100) / 100
}

export function budgetFormError({ personEur }: Pick<BudgetForm, 'personEur'>): string | null {
  const amount = parseEuroField(personEur)
  if (amount === null) return null
  if (!(amount >= 0)) return 'Bitte einen Betrag in Euro eintragen, z. B. 5.'
  return amount > AI_BUDGET_LIMITS.maxPersonEur ? 'Höchstens 10.000 € je Person.' : null
}

export function budgetPatch(policy: AiBudgetPolicy, form: BudgetForm): Partial<AiBudgetRules> {
  const changed = COPIED.filter((key) => form[key] !== policy[key]).map((key) => [key, form[key]])
  const patch: Partial<AiBudgetRules> = Object.fromEntries(changed)
  // Set in requests, an amount can have parts of a cent: read back, 0,004 € would be nothing.
  const isTyped = form.personEur.trim() !== euroText(policy.defaultPersonEur)
  const amount = parseEuroField(form.personEur)
  if (isTyped && !Number.isNaN(amount) && amount !== policy.defaultPersonEur) patch.defaultPersonEur = amount
  return patch
}

/** What was set for this person alone. */
export const ownLimits = (person: PersonAiUsage): PersonAiLimits => ({
  monthlyEur: person.limitSource === 'person' ? person.limitEur : null,
  complexAllowed: person.complexSource === 'person' ? person.complexAllowed : null,
})

/** A whole number of requests, where points group thousands; null for an empty field, NaN for anything else. */
export function parseRequestCount(text: string): number | null {
  const digits = text.trim().replaceAll('.', '')
  if (!digits) return text.trim() ? NaN : null
  return /^\d+$/.test(digits) ? Number(digits) : NaN
}

/** An amount of euros as people see it: in requests. */
export const requestCount = (eur: number) => formatCount(aiEurToRequests(eur))
