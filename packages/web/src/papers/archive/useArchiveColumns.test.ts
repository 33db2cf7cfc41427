/*
 * Checks sorting, filtering and renaming of columns together with the real `useArchiveRoute`. The
 * screen is mounted at an address, an action is called, and the outcome is read from the address,
 * the route's state or the last toast.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { ablageApi } from '@/api/tables/ablageApi'
import { useToast } from '@/stores/toasts'
import { folderField, folderNode } from '@/testing/folders'
import { mountAt } from '@/testing/mountAt'
import { useArchiveColumns } from './useArchiveColumns'
import { useArchiveRoute } from './useArchiveRoute'

const open = (query: string) =>
  mountAt('ablage', query, () => {
    const route = useArchiveRoute(ref(true))
    const table = {
      isFolderMode: ref(true),
      tableColumns: ref([]),
      hasNode: ref(true),
      loadContent: () => Promise.resolve(),
    }
    return { ...route, ...useArchiveColumns({ ...route, ...table }) }
  })

it.each([
  ['', '@date', { sort: '@date', dir: 'asc' }],
  ['sort=@date&dir=asc', '@date', {}],
  ['', '@title', { sort: '@title', dir: 'asc' }],
  ['', '@sender', { sort: '@sender', dir: 'asc' }],
  ['sort=@sender&dir=asc', '@amount', { sort: '@amount' }],
])('from "%s" a press on the title of %s sorts anew', async (before, key, after) => {
  const { state, query } = await open(before)
  await state.onSort(key)
  expect(query()).toEqual(after)
})

it('takes no thirteenth column filter, but lets one replace its like', async () => {
  const twelve = Array.from({ length: 12 }, (_, number) => ({ key: `f${number}`, op: 'eq', value: 1 }))
  const { state } = await open(`tf=${encodeURIComponent(JSON.stringify(twelve))}`)

  // Same key but another `op`, so it counts as a thirteenth and is cut off. The next one matches
  // in both, takes the old one's place in the count and moves to the end.
  await state.addColumnFilter({ key: 'f0', op: 'neq', value: 2 })
  expect(state.colFilters.value).toEqual(twelve)

  await state.addColumnFilter({ key: 'f0', op: 'eq', value: 2 })
  expect(state.colFilters.value).toEqual([...twelve.slice(1), { key: 'f0', op: 'eq', value: 2 }])
})

it('tells what a colleague has called a column since its new name was begun', async () => {
  const field = folderField('part', { label: 'Bauteil' })
  const theirs = { ...folderNode('bills'), description: '', smartQuery: null }
  const fields = [{ ...field, label: 'Bauabschnitt' }]
  // Three names are in play: „Bauteil“ when the user began, „Bauabschnitt“ as stored now, and
  // „Geschoss“ as the new one.
  vi.spyOn(ablageApi.folders, 'get').mockResolvedValue({ ...theirs, fields })
  vi.spyOn(ablageApi.folders.fields, 'patch').mockResolvedValue({ ...field, label: 'Geschoss' })
  const { state } = await open('folder=2db4fe76-5b45-4125-99ae-ee0d02271c5a')

  await state.renameField(field, 'Geschoss')
  expect(useToast().toasts.at(-1)?.text).toBe('Inzwischen stand hier „Bauabschnitt“.')
})
