/*
 * Checks when `useArchiveContent` asks for a folder's table and with which filters, and when it
 * loads the tree again. The project tests hold back the list of projects, look at the state in
 * between and then let the list arrive. The last one lets tree and table disagree on a count.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { ApiError } from '@/api/errors'
import { ablageApi } from '@/api/tables/ablageApi'
import { api } from '@/api/tables/api'
import { useFoldersStore } from '@/stores/folders'
import { lateAnswer } from '@/testing/lateAnswer'
import { mountAt } from '@/testing/mountAt'
import { useArchiveContent } from './useArchiveContent'
import { useArchiveRoute } from './useArchiveRoute'

const FOLDER = '0b9d6c1e-7a52-4c0e-9d0a-3f5c2b1a4e77'
const CASE = '5e1f0a77-2c3d-4b6a-8e9f-0a1b2c3d4e5f'

/** A folder narrowed to a project, while the list of projects is still on its way. */
async function openNarrowedFolder() {
  const { promise, give } = lateAnswer<unknown>()
  vi.spyOn(api.cases, 'list').mockReturnValue(promise as never)
  // The spy has to be in place before `useArchiveContent` is set up, since that loads its content
  // immediately.
  const screen = await mountAt('ablage', `folder=${FOLDER}&caseId=${CASE}`, () => ({
    loadTable: vi.spyOn(useFoldersStore(), 'loadTable').mockResolvedValue(null as never),
    ...useArchiveContent(useArchiveRoute(ref(true))),
  }))
  await flushPromises()
  expect(screen.state.isFirstLoad.value).toBe(true)
  expect(screen.state.loadTable).not.toHaveBeenCalled()

  // Lets the projects arrive and returns the filters of each call for the table. `[[]]` is thus
  // one call without filters, and `[]` no call at all.
  async function settle(cases: unknown) {
    give(cases)
    await flushPromises()
    return screen.state.loadTable.mock.calls.map(([, query]) => query?.filters)
  }
  return { ...screen, settle }
}

it('narrows the table once the name of the project is known', async () => {
  const { settle } = await openNarrowedFolder()
  const asked = await settle([{ id: CASE, name: 'Küche Hofer', status: 'active' }])
  expect(asked).toEqual([[{ key: '@case', op: 'eq', value: 'Küche Hofer' }]])
})

// The unknown project is taken out of the address, and only then is the table loaded, once and
// unfiltered.
it('drops the filter of a project that does not exist', async () => {
  const { settle, query } = await openNarrowedFolder()
  expect(await settle([])).toEqual([[]])
  expect(query()).toEqual({ folder: FOLDER })
})

// A failed list does not prove that the project is missing, so `caseId` stays in the address and
// no table is asked for.
it('shows the failure, not the whole folder, when the projects cannot be read', async () => {
  const { settle, state, query } = await openNarrowedFolder()
  expect(await settle(Promise.reject(new ApiError(500, 'http_500', 'Der Server hat ein Problem.')))).toEqual(
    [],
  )
  expect(state.error.value).toBe('Der Server hat ein Problem.')
  expect(query().caseId).toBe(CASE)
})

it('loads the tree anew when the opened folder counts other papers than it', async () => {
  const folder = { id: FOLDER, total: 8, count: 0, needsYou: 0, children: [] }
  const treeOf = (total: number) => ({ items: [{ ...folder, total }], inboxId: null, documents: total })
  // The first answer is 7, from `mockResolvedValueOnce`, and later ones are 8. The table says 8,
  // so the expected total can only come from a second load of the tree.
  vi.spyOn(ablageApi.folders, 'tree')
    .mockResolvedValue(treeOf(8) as never)
    .mockResolvedValueOnce(treeOf(7) as never)
  const answer = { folder, columns: [], items: [], total: 8 }
  vi.spyOn(ablageApi.folders, 'table').mockResolvedValue(answer as never)

  const { state } = await mountAt('ablage', `folder=${FOLDER}`, () => {
    const folders = useFoldersStore()
    void folders.loadTree()
    useArchiveContent(useArchiveRoute(ref(true)))
    return folders
  })
  await flushPromises()
  expect(state.node(FOLDER)?.total).toBe(8)
})
