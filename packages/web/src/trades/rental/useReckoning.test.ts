/*
 * Checks that an answer disappears when the fields change, whether it is already shown or still on
 * its way.
 */
import { expect, it } from 'vitest'
import { effectScope, ref } from 'vue'
import { lateAnswer } from '@/testing/lateAnswer'
import { useReckoning } from './useReckoning'

it('shows no answer under other fields than it was reckoned from', async () => {
  const year = ref('2026')
  const late = lateAnswer<string>()
  let sums = Promise.resolve('19.340,00 €')
  const { answer, calculate } = effectScope().run(() =>
    useReckoning(
      () => year.value,
      () => sums,
    ),
  )!
  await calculate()
  expect(answer.value).toBe('19.340,00 €')
  year.value = '2025'
  expect(answer.value).toBeNull()

  sums = late.promise
  const asking = calculate()
  // This clears the remembered question before its answer comes, so the late 17.000,00 € finds no
  // match and is dropped.
  year.value = '2024'
  late.give('17.000,00 €')
  await asking
  expect(answer.value).toBeNull()
})
