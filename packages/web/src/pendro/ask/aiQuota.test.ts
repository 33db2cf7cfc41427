/*
 * Checks the quota logic as plain functions first and then through the mounted panel with a spied
 * API. `quotaWith` gives an unremarkable quota that shows no meter, and each case changes only the
 * fields it is about.
 */
import type { AiQuota, QuotaState } from '@vandrel/shared/wire/aiPlan'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { unusableAnswer } from '@/api/errors'
import { aiPlanApi } from '@/api/tables/aiPlanApi'
import { modelTierAvailability, quotaMeterState } from './aiQuota'
import AiQuotaPanel from './AiQuotaPanel.vue'

/**
 * Spending follows from the percentage of the fixed 4 € limit: 80 percent is 80 / 25 = 3.20 €, and
 * 120 percent is 4.80 €, more than the limit.
 */
const personAt = (percent: number, state: QuotaState = 'ok') => ({
  spentEur: percent / 25,
  limitEur: 4,
  percent,
  state,
})

/**
 * The reset time is 23:00 UTC on 28 February, which is midnight on 1 March in Germany. The
 * expected "Neu am 1. März" therefore also proves that the day isn't taken from UTC.
 */
const quotaWith = (changes: Partial<AiQuota> = {}): AiQuota => ({
  person: personAt(10),
  company: { percent: 10, state: 'ok' },
  warnPercent: 80,
  resetsAt: '2026-02-28T23:00:00Z',
  blockedBy: null,
  message: null,
  note: '',
  admins: ['Miriam', 'Leyla'],
  canRequestMore: true,
  openRequestId: null,
  fast: { label: 'Klein', estimateEurPerAnswer: 0.004 },
  complex: { label: 'Groß', estimateEurPerAnswer: 0.126, allowed: true, blockedReason: null },
  showAnswerCost: false,
  ...changes,
})

test.each<[string, Partial<AiQuota>, object | null]>([
  ['one point below the warning', { person: personAt(79) }, null],
  [
    'exactly at the warning',
    { person: personAt(80) },
    { tone: 'yellow', text: 'Du hast 80 % Deines KI-Kontingents genutzt. Neu am 1. März.' },
  ],
  ['full but not stopped', { person: personAt(100) }, { tone: 'rose', blocked: false }],
  [
    'past a soft limit',
    { person: personAt(130, 'soft_exceeded'), message: 'Leer.' },
    { percent: 100, text: 'Leer.' },
  ],
  [
    'the firm runs low, whatever the server says',
    { company: { percent: null, state: 'warn' }, message: 'Anderes.' },
    { percent: 80, text: 'Das KI-Guthaben der Firma wird knapp.' },
  ],
  [
    'a block beats the warning of the firm',
    { blockedBy: 'person', company: { percent: 90, state: 'warn' }, resetsAt: '' },
    { blocked: true, text: 'Das KI-Kontingent ist aufgebraucht.' },
  ],
])('the meter: %s', (_, changes, meter) => {
  // A `null` row passes through `&&` and must match exactly, meaning no meter at all. Other rows
  // are compared only on the fields they list.
  expect(quotaMeterState(quotaWith(changes))).toEqual(meter && expect.objectContaining(meter))
})

test('the complex depth is open only when the quota says so', () => {
  const closed = quotaWith({ complex: { ...quotaWith().complex, allowed: false, blockedReason: 'limit' } })
  // While the quota is still loading, the fast tier is open and the complex one closed. Once it is
  // there, the estimate of 0.126 € reads as "0,13".
  expect(modelTierAvailability('fast', null)).toEqual({ disabled: false, hint: null })
  expect(modelTierAvailability('complex', null)).toEqual({ disabled: true, hint: 'Lädt …' })
  expect(modelTierAvailability('complex', quotaWith())).toEqual({
    disabled: false,
    hint: 'Groß · ≈ 0,13 € je Antwort',
  })
  expect(modelTierAvailability('complex', closed)).toEqual({
    disabled: true,
    hint: 'Guthaben der Firma aufgebraucht',
  })
})

test('the panel never counts below nothing, and shows a request for more as on its way', async () => {
  vi.spyOn(aiPlanApi, 'requestMore').mockResolvedValue({})
  // The first answer serves the mounting, the second the reload after the request. At 120 percent
  // the difference would be negative, yet the panel has to say 0.
  vi.spyOn(aiPlanApi, 'quota')
    .mockResolvedValueOnce(quotaWith({ person: personAt(120) }))
    .mockResolvedValueOnce(quotaWith({ canRequestMore: false, openRequestId: 'asked' }))
  const panel = mount(AiQuotaPanel)
  await flushPromises()
  expect(panel.text()).toContain('Noch ca. 0 von 1.000 Anfragen')

  await panel.get('button').trigger('click')
  await flushPromises()
  expect(panel.text()).toContain('Deine Anfrage ist unterwegs zu Miriam oder Leyla.')
})

test('the panel shows nothing when the quota does not load', async () => {
  vi.spyOn(aiPlanApi, 'quota').mockRejectedValue(unusableAnswer())
  const panel = mount(AiQuotaPanel)
  await flushPromises()
  expect(panel.find('section').exists()).toBe(false)
})
