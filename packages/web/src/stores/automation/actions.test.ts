/*
 * Tests the actions store and filterActions with spied API calls, so that no server is needed.
 * Promises that a test settles by hand fix the moment of an answer, which shows what the lists
 * hold while a request is under way and after a late refusal. Where the owner of the data matters,
 * the real auth store signs users in, because a change of user is what empties the actions store.
 */
import type { LibraryAction } from '@vandrel/shared/wire/actions'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { sessionOwner } from '@/api/session'
import { actionsApi } from '@/api/tables/actionsApi'
import { stockStore } from '@/offline/stockStore'
import { actionOf } from '@/testing/actions'
import { noNetwork } from '@/testing/failures'
import { lateAnswer } from '@/testing/lateAnswer'
import { holdNextAnswer, sessionOf } from '@/testing/sessions'
import { EMPTY_FILTER } from './actionCategories'
import { useActionsStore } from './actions'
import { useAuthStore } from '../auth'
import { filterActions } from './filterActions'

beforeEach(() => setActivePinia(createPinia()))
afterEach(() => vi.restoreAllMocks())

const idsOf = (actions: readonly LibraryAction[]) => actions.map(({ id }) => id).join(' ')

/**
 * Both loads have ended when the store is handed over, so marks find the action in the library and
 * among the suggestions. Unless told otherwise, the two lists hold the same actions.
 */
async function filledStore(library: LibraryAction[], forYou = library) {
  vi.spyOn(actionsApi, 'library').mockResolvedValue({ items: library, branches: [] })
  vi.spyOn(actionsApi, 'ranked').mockResolvedValue({ items: forYou })
  const store = useActionsStore()
  await Promise.all([store.loadLibrary(), store.loadForYou()])
  return store
}

describe('the filter', () => {
  const library = [
    actionOf('mail', { title: 'Zusage schreiben', category: 'mail', offline: true }),
    actionOf('bau', { title: 'Aufmaß', branches: ['bau'], hidden: true }),
    actionOf('zwei', { title: 'Mail an den Bau', branches: ['bau', 'elektro'], favorite: true }),
  ]
  // The order of the ids counts, too. Without q it is that of the library; with q the expected
  // order is that of the titles: Aufmaß, Mail an den Bau, Zusage schreiben. The single letter x
  // occurs in no title and still lets all three pass, while a second word that fits nothing leaves
  // none.
  it.each([
    [{}, 'mail bau zwei'],
    [{ branch: 'all' }, 'mail'],
    [{ branch: 'bau' }, 'bau zwei'],
    [{ hidden: true }, 'bau'],
    [{ hidden: false, offline: true }, 'mail'],
    [{ favorites: true }, 'zwei'],
    [{ q: ' mail ' }, 'zwei mail'],
    [{ q: 'x' }, 'bau zwei mail'],
    [{ q: 'mail unsinn' }, ''],
  ])('%j finds "%s"', (filter, found) => {
    expect(idsOf(filterActions(library, { ...EMPTY_FILTER, ...filter }))).toBe(found)
  })
})

it('offers what was laid in for the road where there is no network', async () => {
  await useAuthStore().finishLogin(sessionOf('mia'))
  const actions = [actionOf('aufmass', { offline: true })]
  await stockStore().put({ ...sessionOwner()!, savedAt: Date.now(), projects: [], forms: [], actions })
  vi.spyOn(actionsApi, 'library').mockRejectedValue(noNetwork())
  const store = useActionsStore()
  await store.loadLibrary()
  // The laid-in actions do not count as a loaded library: with libraryLoaded still false, the next
  // load asks the server again without force.
  expect(store).toMatchObject({ library: actions, libraryLoaded: false, error: expect.any(String) })
})

it('keeps the library that came while what was laid in was still being read', async () => {
  vi.spyOn(actionsApi, 'library')
    .mockRejectedValueOnce(noNetwork())
    .mockResolvedValue({ items: [actionOf('mahnung')], branches: [] })
  const store = useActionsStore()
  // The first call fails and turns to what was laid in, while the second fills the library. The
  // first must then find the list filled and leave it alone.
  await Promise.all([store.loadLibrary(), store.loadLibrary()])
  expect(idsOf(store.library)).toBe('mahnung')
})

describe('marks', () => {
  it('hide a favourite at once; a refusal gives back star, visibility and its place among the suggestions', async () => {
    const store = await filledStore([actionOf('a'), actionOf('b', { favorite: true }), actionOf('c')])
    const answer = lateAnswer<{ hidden: boolean }>()
    vi.spyOn(actionsApi, 'hidden').mockReturnValue(answer.promise)
    const hiding = store.setHidden('b', true)
    // Read without waiting for the answer: the changes have to show before the request ends.
    expect([store.isHidden('b'), store.isFavorite('b'), idsOf(store.forYou)]).toEqual([true, false, 'a c'])

    answer.refuse(noNetwork())
    await expect(hiding).rejects.toThrow()
    expect([store.isHidden('b'), store.isFavorite('b'), idsOf(store.forYou)]).toEqual([false, true, 'a b c'])
  })

  it('keep the newer star when the older change is refused late', async () => {
    const store = await filledStore([actionOf('a')])
    const [first, second] = [lateAnswer<{ favorite: boolean }>(), lateAnswer<{ favorite: boolean }>()]
    vi.spyOn(actionsApi, 'favorite').mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise)
    const on = store.toggleFavorite('a')
    // The first toggle already shows the star, so this one wants it off. The first answer must not
    // bring it back; the refusal of the second returns to the state before it, which is on.
    const off = store.toggleFavorite('a')
    first.give({ favorite: true })
    await on
    expect(store.isFavorite('a')).toBe(false)
    second.refuse(noNetwork())
    await expect(off).rejects.toThrow()
    expect(store.isFavorite('a')).toBe(true)
  })
})

it('puts an own action first in the library, and counts its use', async () => {
  const store = await filledStore([actionOf('a')])
  const detail = { ...actionOf('eigen-1', { custom: true }), prompt: 'Zähl nach', basedOn: null }
  vi.spyOn(actionsApi, 'create').mockResolvedValue(detail)
  vi.spyOn(actionsApi, 'run').mockResolvedValue({ prompt: '', conversationHint: { actionId: 'eigen-1' } })
  await store.createCustom({} as never)
  await store.run('eigen-1')
  expect(idsOf(store.library)).toBe('eigen-1 a')
  expect(store.customs).toMatchObject([{ uses: 1 }])
  // The prompt belongs to the detail alone, while the count of uses has to reach both copies.
  expect(store.library[0]).not.toHaveProperty('prompt')
  expect(store.details['eigen-1']).toMatchObject({ prompt: 'Zähl nach', uses: 1 })
})

it('shows nobody the library of the user before them, also when it arrives late', async () => {
  const auth = useAuthStore()
  await auth.finishLogin(sessionOf('anna'))
  const store = await filledStore([actionOf('a')])
  vi.restoreAllMocks()
  const late = holdNextAnswer()
  // The library counts as loaded since filledStore, so without force nothing would be asked.
  const loading = store.loadLibrary({ force: true })
  await late.asked
  // Another user makes finishLogin log anna out first, which resets the store. The answer arrives
  // only after that, so the reset alone could not keep it out.
  await auth.finishLogin(sessionOf('ben'))
  late.answer({ items: [actionOf('a')], branches: [] })
  await loading
  expect(store).toMatchObject({
    library: [],
    forYou: [],
    libraryLoaded: false,
    libraryLoading: false,
    error: null,
  })
})
