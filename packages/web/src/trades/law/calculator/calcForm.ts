/*
 * Keeps the inputs of the deadline calculator and turns them into the request for the server. A
 * known ruleId wins over amount and unit, which count just for a free deadline; without a full day
 * and a rule or length there is no request.
 */
import { isProceduralDeadlineId, proceduralDeadlineById, type DeadlineTrigger } from '@vandrel/shared'
import type { DeadlineCalcRequest, DeadlineOffset } from '@vandrel/shared/wire/law'

export const emptyCalcForm = () => ({
  /** Empty for a free deadline. */
  ruleId: 'berufung',
  triggerKind: 'zustellung' as DeadlineTrigger,
  triggerDate: '',
  verkuendungDate: '',
  abroad: false,
  amount: '2',
  unit: 'weeks' as 'days' | 'weeks' | 'months',
})

export type CalcForm = ReturnType<typeof emptyCalcForm>

function offsetOf({ amount, unit }: CalcForm): DeadlineOffset | null {
  // An empty amount becomes 0 and '1.5' is no integer, so both give null; '3' with weeks gives {
  // weeks: 3 }.
  const count = Number(amount)
  return Number.isInteger(count) && count >= 1 ? ({ [unit]: count } as unknown as DeadlineOffset) : null
}

/** What to ask the server; null while something is missing. A switch that the rule doesn't have counts as off. */
export function calcRequestOf(form: CalcForm): DeadlineCalcRequest | null {
  const rule = isProceduralDeadlineId(form.ruleId) ? proceduralDeadlineById(form.ruleId) : null
  const customOffset = rule ? null : offsetOf(form)
  if (!/^\d{4}-\d{2}-\d{2}$/.test(form.triggerDate) || !(rule || customOffset)) return null
  return {
    ruleId: rule?.id ?? null,
    triggerKind: form.triggerKind,
    triggerDate: form.triggerDate,
    verkuendungDate: (rule?.outerLimitMonths && form.verkuendungDate) || null,
    abroad: Boolean(rule?.abroad) && form.abroad,
    customOffset,
  }
}
