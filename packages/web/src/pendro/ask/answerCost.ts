/*
 * Writes the line that tells which model gave an answer, what it cost and how many steps it took,
 * with a separate note when a lower tier stepped in.
 */
import { AI_MODEL_LABELS } from '@vandrel/shared'
import type { AnswerUsage, ComplexBlockReason } from '@vandrel/shared/wire/aiPlan'

export const DOWNGRADE_NOTES: Readonly<Record<ComplexBlockReason, string>> = {
  person:
    'Dein KI-Kontingent ist aufgebraucht, „Komplex“ geht erst nach dem Monatswechsel wieder – ich habe mit „Schnell“ geantwortet.',
  limit: 'Das KI-Guthaben der Firma ist aufgebraucht – ich habe mit „Schnell“ geantwortet.',
  provider: '„Komplex“ ist gerade nicht erreichbar – ich habe mit „Schnell“ geantwortet.',
}

const withDecimals = (value: number, digits: number) =>
  value.toLocaleString('de-DE', { minimumFractionDigits: digits, maximumFractionDigits: digits })

/** Most answers cost less than a cent, which would read "0,00 €". */
export function formatAnswerCost(euros: number | null | undefined): string {
  // Catches null, undefined, 0 and NaN as well as negative amounts.
  if (!euros || euros < 0) return '≈ 0 Cent'
  if (euros >= 0.01) return `≈ ${withDecimals(euros, 2)} €`
  // 0.0004 € is 0.04 cents, which a single decimal would round to "0,0"; hence two digits below a
  // tenth of a cent.
  return `≈ ${withDecimals(euros * 100, euros < 0.001 ? 2 : 1)} Cent`
}

export function answerCostText(usage: AnswerUsage): { text: string; note: string | null } {
  const { model, calls, downgraded } = usage
  // `||` also skips an empty label. The table comes next, and a model it doesn't list appears
  // under its raw name.
  const name = usage.modelLabel || (Object.hasOwn(AI_MODEL_LABELS, model) ? AI_MODEL_LABELS[model] : model)
  const steps = calls > 1 ? ` · ${calls} Schritte` : ''
  return {
    text: `${name} · ${formatAnswerCost(usage.costEur)}${steps}`,
    note: downgraded && Object.hasOwn(DOWNGRADE_NOTES, downgraded) ? DOWNGRADE_NOTES[downgraded] : null,
  }
}
