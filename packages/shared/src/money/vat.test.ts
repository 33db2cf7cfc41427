/*
 * Covers which VAT rates are accepted and how the tax line is worded for them.
 */
import { expect, it } from 'vitest'
import { sanitizeVatRate, vatGroupLabel } from './vat'

// Both 0 and 100 are valid rates. An explicit 0 must not fall back to 19 as an empty value does.
it.each([
  ['7', 7],
  ['5,5', 5.5],
  ['19 %', 19],
  [0, 0],
  [100, 100],
  [undefined, 19],
  ['', 19],
  [-1, 19],
  [101, 19],
])('takes %j for a rate of %d percent', (value, rate) => {
  expect(sanitizeVatRate(value)).toBe(rate)
})

// Three groups share the rate 0, so the category has to pick the wording. The const assertion
// keeps the categories as literals that fit the parameter's type.
it.each([
  [{ category: 'S', rate: 7 }, 'zzgl. 7 % USt.'],
  [{ category: 'S', rate: 5.5 }, 'zzgl. 5,5 % USt.'],
  [{ category: 'Z', rate: 0 }, 'zzgl. 0 % USt.'],
  [{ category: 'AE', rate: 0 }, 'USt. (§ 13b UStG)'],
  [{ category: 'E', rate: 0 }, 'USt. (§ 19 UStG)'],
] as const)('names the tax of %o', (group, label) => {
  expect(vatGroupLabel(group)).toBe(label)
})
