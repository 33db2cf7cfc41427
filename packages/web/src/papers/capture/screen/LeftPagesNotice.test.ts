/*
 * Walks one mounted notice through a series of left pages and checks its words and what its button
 * emits. Stubbed page drafts, the cases store and the `scannedFor` prop decide together what it
 * shows. The steps build on each other, so their order matters.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { setSessionOwner } from '@/api/session'
import { placeOfProject } from '@/papers/scanner/captureTarget'
import { pageDraftStore } from '@/papers/scanner/pages/draftStore'
import { useCasesStore } from '@/stores/cases'
import LeftPagesNotice from './LeftPagesNotice.vue'

it('leads to the pages that a closed app has left, also when their place is gone, but not to those in the scanner', async () => {
  setActivePinia(createPinia())
  const cases = useCasesStore()
  setSessionOwner({ userId: 'jonas', tenantId: 'firm' })
  cases.list = [
    { id: 'hofer', name: 'Küche Hofer' },
    { id: 'lindner', name: 'Praxis Lindner' },
  ] as never
  const [lindner, closed] = [placeOfProject('lindner'), placeOfProject('closed')]
  // Three groups: two pages for a known project, one without a place, one for a project that is
  // not in the list.
  const pages = [{ place: lindner }, { place: lindner }, {}, { place: closed }]
  vi.spyOn(pageDraftStore(), 'all').mockResolvedValue(pages as never)

  const notice = mount(LeftPagesNotice)
  const openScanner = async (scannedFor?: string) => {
    await notice.setProps({ scannedFor })
    await flushPromises()
  }
  await flushPromises()
  expect(notice.text()).toContain('2 Seiten für „Praxis Lindner“')
  await notice.get('button').trigger('click')
  await openScanner(lindner)
  expect(notice.text()).toContain('1 Seite noch nicht übernommen.')
  await notice.get('button').trigger('click')

  // The stub hands out this same array, so cutting it in place leaves just the page of “closed”
  // for the next read.
  pages.splice(0, 3)
  await openScanner('')
  expect(notice.text()).toBe('') // nobody has said yet that the project is gone
  cases.loaded = true
  await flushPromises()
  expect(notice.text()).toContain('1 Seite von vorhin')
  await notice.get('button').trigger('click')
  // One entry per click: place first, then the project id, which is empty without a place and for
  // a project that is gone.
  expect(notice.emitted('resume')).toEqual([
    [lindner, 'lindner'],
    ['', ''],
    [closed, ''],
  ])
  await openScanner(closed)
  expect(notice.text()).toBe('')
})
