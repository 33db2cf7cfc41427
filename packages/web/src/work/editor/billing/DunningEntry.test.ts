import type { DunningItem } from '@vandrel/shared/wire/editor'
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { iconPlugin } from '@/design/icons/iconPlugin'
import DunningEntry from './DunningEntry.vue'

it.each([
  ['2027-01-01', /seit 05\.12\.2026: mindestens 0,55/],
  [null, /seit 05\.12\.2026: 0,55/],
])('calls interest that ends where a base rate is missing (%s) no whole sum', (missingRateFrom, shown) => {
  const interest = { amount: 0.55, from: '2026-12-05', margin: 5, customerKind: 'business', missingRateFrom }
  const entry = mount(DunningEntry, {
    props: { item: { interest, dueDate: '2026-12-04' } as DunningItem, canWrite: false, asking: false },
    global: { plugins: [iconPlugin], stubs: { RouterLink: true }, directives: { press: {} } },
  })
  expect(entry.text().replace(/\s+/g, ' ')).toMatch(shown)
})
