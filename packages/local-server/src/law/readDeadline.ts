/*
 * Turns the raw input of a request into the days, triggers and durations that the reckoning takes.
 * Whatever is unusable is refused under the name of its field, so the reckoning gets either a
 * known rule or one valid duration of its own, never both.
 */
import { DEADLINE_TRIGGER_EVENTS, isProceduralDeadlineId, isRecord } from '@vandrel/shared'
import type { DeadlineCalcRequest, DeadlineOffset, DeadlineTriggerInput } from '@vandrel/shared/wire/law'
import { isUsableDay } from '../calendar/events'
import type { Input } from '../http/input'
import { invalid } from '../http/refusal'

/**
 * Also the list of known units: any other has no limit here and falls back to 0, which no count of
 * 1 or more can meet.
 */
const LONGEST: Readonly<Record<string, number>> = { days: 3650, weeks: 520, months: 120 }

export function readDay(input: Input, name: string): string {
  const day = input.date(name)
  if (!day || !isUsableDay(day)) throw invalid(name, 'Das Datum fehlt oder ist ungültig.')
  return day
}

export const readOptionalDay = (input: Input, name: string) =>
  input.date(name) ? readDay(input, name) : null

export const readTrigger = (input: Input): DeadlineTriggerInput => ({
  triggerKind: input.oneOf('triggerKind', DEADLINE_TRIGGER_EVENTS),
  triggerDate: readDay(input, 'triggerDate'),
  verkuendungDate: readOptionalDay(input, 'verkuendungDate'),
  abroad: input.values.abroad === true,
})

function readOffset(value: unknown): DeadlineOffset {
  // An empty object, or something that is no object, becomes a count of 0 and fails below. {
  // weeks: 2, days: 1 } leaves a second pair in `others` and is refused too.
  const [[unit, count] = ['', 0], ...others] = isRecord(value) ? Object.entries(value) : []
  const isLength = Number.isInteger(count) && Number(count) >= 1 && Number(count) <= (LONGEST[unit] ?? 0)
  if (!isLength || others.length > 0) throw invalid('customOffset', 'Die Dauer ist ungültig.')
  return { [unit]: count } as unknown as DeadlineOffset
}

export function readCalcRequest(input: Input): DeadlineCalcRequest {
  const trigger = readTrigger(input)
  const { ruleId, customOffset } = input.values
  // With a rule given, a `customOffset` sent along is ignored.
  if (!ruleId) return { ...trigger, ruleId: null, customOffset: readOffset(customOffset) }
  if (!isProceduralDeadlineId(ruleId)) throw invalid('ruleId', 'Diese Fristart gibt es nicht.')
  return { ...trigger, ruleId, customOffset: null }
}
