import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { placeOfProject } from '@/papers/scanner/captureTarget'
import { pageDraftStore } from '@/papers/scanner/pages/draftStore'
import { useCasesStore } from '@/stores/cases'
import LeftPagesNotice from './LeftPagesNotice.vue'

it('leads from another project to the one for which pages were scanned', async () => {
  setActivePinia(createPinia())
  useCasesStore().list = [
    { id: 'hofer', name: 'Küche Hofer' },
    { id: 'lindner', name: 'Praxis Lindner' },
  ] as never
  const pages = [{ place: placeOfProject('lindner') }, { place: placeOfProject('lindner') }, {}]
  vi.spyOn(pageDraftStore(), 'all').mockResolvedValue(pages as never)

  const notice = mount(LeftPagesNotice, { props: { caseId: 'hofer', isScanning: false } })
  await flushPromises()
  expect(notice.text()).toContain('2 Seiten für „Praxis Lindner“')
  await notice.get('button').trigger('click')
  expect(notice.emitted('resume')).toEqual([['lindner']])

  await notice.setProps({ caseId: 'lindner' })
  await flushPromises()
  expect(notice.text()).toBe('')
})
