/*
 * Mounts the chip row and the filter sheet with the same fixed year and moves the clock past New
 * Year. Both must rename the period although their props stay the same.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import type { ArchiveFilters } from '@/stores/documents/archiveFilters'
import FilterChipsRow from './FilterChipsRow.vue'
import FilterSheetSections from './FilterSheetSections.vue'

afterEach(() => vi.useRealTimers())

it('calls the year that is over the last one in a tab left open over New Year', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-30T16:00:00') })
  const year = { from: '2026-01-01', to: '2026-12-31', min: null, max: null }
  const row = mount(FilterChipsRow, { props: { filters: year as ArchiveFilters, caseName: '' } })
  const sheet = mount(FilterSheetSections, {
    props: { modelValue: year as ArchiveFilters, section: 'period' },
  })
  expect(row.text()).toContain('Dieses Jahr')
  // The sheet's words are looked up in the whole body, not in its wrapper.
  expect(document.body.textContent).toContain('Dieses Jahr (2026)')

  vi.setSystemTime(new Date('2027-01-04T08:00:00'))
  // Setting the system time fires no timers; the minute that passes here does.
  vi.advanceTimersByTime(60_000)
  await nextTick()
  expect(row.text()).toContain('Letztes Jahr')
  expect(document.body.textContent).toContain('Letztes Jahr (2026)')
  row.unmount()
  sheet.unmount()
})
