/*
 * Checks how an answer's cost is rounded and worded, and how the line below an answer is put
 * together.
 */
import { expect, test } from 'vitest'
import { answerCostText, formatAnswerCost } from './answerCost'

// The amounts sit around the points where the format changes: two decimals below 0.001 €, one from
// there on, and euros instead of cents from 0.01 €.
test.each([
  [0, '≈ 0 Cent'],
  [-1, '≈ 0 Cent'],
  [0.0004, '≈ 0,04 Cent'],
  [0.001, '≈ 0,1 Cent'],
  [0.009, '≈ 0,9 Cent'],
  [0.01, '≈ 0,01 €'],
  [0.25, '≈ 0,25 €'],
])('%f euros read %s', (euros, text) => expect(formatAnswerCost(euros)).toBe(text))

test('the line names the model as well as it can, counts steps from two on, and tells of a downgrade', () => {
  const usage = { model: 'house-model', modelLabel: '', tier: 'fast', calls: 1, costEur: 0.004 }
  expect(answerCostText(usage)).toEqual({ text: 'house-model · ≈ 0,4 Cent', note: null })
  expect(answerCostText({ ...usage, model: 'claude-haiku-5-5', calls: 3, downgraded: 'limit' })).toEqual({
    text: 'Haiku 5.5 · ≈ 0,4 Cent · 3 Schritte',
    note: expect.stringContaining('Guthaben der Firma'),
  })
})
