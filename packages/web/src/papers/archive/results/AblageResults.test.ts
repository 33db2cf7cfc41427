/*
 * Mounts the result list with two December documents as the start of a longer list, then sets
 * `hasMore` to false to see what changes. Children are stubs, so their props are read as
 * attributes.
 */
import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { shallowMount } from '@vue/test-utils'
import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import AblageResults from './AblageResults.vue'

const mountTwoOfMore = () =>
  shallowMount(AblageResults, {
    props: {
      viewMode: 'timeline',
      items: ['a', 'b'].map((id) => ({ id, documentDate: '2026-12-28' }) as DocumentSummary),
      rows: [],
      columns: [],
      sort: null,
      selected: [],
      activeId: null,
      canWrite: true,
      canAddField: false,
      canDrag: false,
      label: 'Alle Dokumente',
      projectNames: [],
      isDesktop: true,
      snippets: null,
      isSearching: false,
      hasMore: true,
      loading: false,
      loadingMore: false,
      moreError: null,
    },
  })

it('counts a month only once all its documents are here', async () => {
  const results = mountTwoOfMore()
  const december = results.get('e-group-head-stub')
  // Two loaded documents may not be the whole month, so no number is given yet.
  expect(december.attributes('count')).toBeUndefined()
  await results.setProps({ hasMore: false })
  expect(december.attributes('count')).toBe('2')
})

it('says on paper that the list goes on', async () => {
  const results = mountTwoOfMore()
  // The test environment prints nothing itself, so the browser's event is sent by hand; the notice
  // appears with the next render.
  window.dispatchEvent(new Event('beforeprint'))
  await nextTick()
  expect(results.text()).toContain('Nur die ersten 2 Dokumente.')
  await results.setProps({ hasMore: false })
  expect(results.text()).not.toContain('Nur die ersten')
  window.dispatchEvent(new Event('afterprint'))
})
