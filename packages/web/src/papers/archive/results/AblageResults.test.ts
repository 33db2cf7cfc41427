import type { DocumentSummary } from '@vandrel/shared/wire/documents'
import { shallowMount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import AblageResults from './AblageResults.vue'

it('counts a month only once all its documents are here', async () => {
  const results = shallowMount(AblageResults, {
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
  const december = results.get('e-group-head-stub')
  expect(december.attributes('count')).toBeUndefined()
  await results.setProps({ hasMore: false })
  expect(december.attributes('count')).toBe('2')
})
