/*
 * Mounts the card over a mocked, paged document list and checks that ticks outlive a reload that
 * moves a ticked paper to the second page.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { noteNews } from '@/api/changes'
import { api } from '@/api/tables/api'
import { scanProtocolApi } from '@/api/tables/scanProtocolApi'
import { documentSummary } from '@/testing/documents'
import ScanProtokollCard from './ScanProtokollCard.vue'

it('keeps a ticked paper in the protocol when newer ones push it off the first page', async () => {
  const pages: Record<string, string[]> = { first: ['Miete', 'Strom'] }
  // The mock reads `pages` at each call, so a later change shows in the next load. A cursor is
  // handed out only once `older` exists.
  vi.spyOn(api.documents, 'list').mockImplementation(async (query = {}) => ({
    items: pages['cursor' in query ? 'older' : 'first']!.map((id) => documentSummary(id)),
    nextCursor: !('cursor' in query) && pages.older ? 'older' : null,
    total: 2,
  }))
  vi.spyOn(scanProtocolApi, 'list').mockResolvedValue({ items: [] })
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: {} }] })
  const card = mount(ScanProtokollCard, {
    props: { canEdit: true },
    global: { plugins: [createPinia(), router] },
  })
  await flushPromises()
  for (const box of card.findAll('.scan-documents input')) await box.setValue(true)
  expect(card.text()).toContain('2 gewählt')

  // Strom now lies behind the cursor, while Miete stays on the first page.
  Object.assign(pages, { first: ['Lieferschein', 'Miete'], older: ['Strom'] })
  noteNews()
  // The new name proves that the list was loaded again; without this wait, the count below could
  // still be that of the old list.
  await vi.waitFor(() => expect(card.text()).toContain('Lieferschein'))
  expect(card.text()).toContain('2 gewählt')
  card.unmount()
})
