/*
 * Checks which form inputs lead to a request, and how useCalculation behaves in time. Two tests
 * drive it with fake timers and mocked answers, inside an effect scope that is stopped at the end.
 */
import type { DeadlineCalcRequest, DeadlineCalcResult } from '@vandrel/shared/wire/law'
import { effectScope, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { kanzleiApi } from '@/api/tables/kanzleiApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { calcRequestOf, emptyCalcForm, type CalcForm } from './calcForm'
import { useCalculation } from './useCalculation'

/**
 * The trigger day is filled in here, because the empty form has none and calcRequestOf would
 * return null without it.
 */
const formOf = (changes: Partial<CalcForm>) => ({ ...emptyCalcForm(), triggerDate: '2026-03-12', ...changes })

it.each<[string, Partial<CalcForm>, Partial<DeadlineCalcRequest> | null]>([
  ['a day that is still being typed', { triggerDate: '2026-03' }, null],
  ['a free deadline without a length', { ruleId: '', amount: '' }, null],
  ['half a week', { ruleId: '', amount: '1.5' }, null],
  ['a free deadline', { ruleId: '', amount: '3' }, { ruleId: null, customOffset: { weeks: 3 } }],
  [
    'what another rule had asked for',
    { ruleId: 'berufung', abroad: true },
    { abroad: false, verkuendungDate: null },
  ],
  ['service abroad', { ruleId: 'einspruch_vu', abroad: true }, { abroad: true, customOffset: null }],
  [
    'a pronouncement that doesn’t count',
    { ruleId: 'kschg_klage', verkuendungDate: '2026-01-02' },
    { verkuendungDate: null },
  ],
])('asks the server about %s', (_case, form, request) => {
  // toMatchObject compares just the named fields, so a case states what matters to it.
  if (request) expect(calcRequestOf(formOf(form))).toMatchObject(request)
  else expect(calcRequestOf(formOf(form))).toBeNull()
})

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('never shows a day that was reckoned from other inputs', async () => {
  const first = lateAnswer<DeadlineCalcResult>()
  const ask = vi.spyOn(kanzleiApi, 'berechnen').mockReturnValueOnce(first.promise)
  const request = shallowRef(calcRequestOf(formOf({})))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { result, calculating } = scope.run(() => useCalculation(request))!
  // 300 ms is the rest that useCalculation waits for before it asks.
  await vi.advanceTimersByTimeAsync(300)
  expect(ask).toHaveBeenCalledTimes(1)

  // The answer comes in the short rest before the next call.
  request.value = calcRequestOf(formOf({ triggerDate: '2026-03-13' }))
  first.give({ dueDate: '2026-04-13' } as DeadlineCalcResult)
  // 100 of the new 300 ms have passed. The change cancelled the first run, so its answer for 12
  // March is dropped, and calculating stays true for the request that waits.
  await vi.advanceTimersByTimeAsync(100)
  expect([result.value, calculating.value]).toEqual([null, true])

  ask.mockResolvedValueOnce({ dueDate: '2026-04-14' } as DeadlineCalcResult)
  // 100 and 200 ms complete the rest, so the second request goes out now.
  await vi.advanceTimersByTimeAsync(200)
  expect([result.value?.dueDate, calculating.value]).toEqual(['2026-04-14', false])
})

it('reckons the same again once the line is back', async () => {
  const ask = vi.spyOn(kanzleiApi, 'berechnen').mockRejectedValueOnce(new ApiError(0, 'network', 'Kein Netz'))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  // The request is a plain value here, so the watcher doesn't fire again and calculate is what
  // repeats it.
  const { result, error, calculate } = scope.run(() => useCalculation(calcRequestOf(formOf({}))))!
  await vi.advanceTimersByTimeAsync(300)
  expect(error.value).not.toBe('')

  ask.mockResolvedValueOnce({ dueDate: '2026-04-13' } as DeadlineCalcResult)
  calculate()
  await vi.advanceTimersByTimeAsync(300)
  expect([result.value?.dueDate, error.value]).toEqual(['2026-04-13', ''])
})
