/*
 * Checks how the list of applied packs is shared, retried and kept apart between firms, with the
 * API's list call mocked. Each test gets a new store and a signed-in firm. Two things are told
 * apart throughout: the ids on show, which may be old, and whether the store vouches for them,
 * which is what awaiting the packs returns.
 */
import type { PackList } from '@vandrel/shared/wire/packs'
import { createPinia, disposePinia, getActivePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { packsApi } from '@/api/tables/packsApi'
import { sessionOf } from '@/testing/sessions'
import { noNetwork } from '@/testing/failures'
import { awaitAppliedPacks, currentAppliedPacks, reloadAppliedPacks, useAppliedPacks } from './appliedPacks'
import { useAuthStore } from '../auth'

const list = vi.spyOn(packsApi, 'list')
const answer = (...applied: string[]): PackList => ({ items: [], applied })
const workFor = (id: string) => void useAuthStore().setSession(sessionOf('anna', id))

beforeEach(() => {
  setActivePinia(createPinia())
  workFor('firm')
  list.mockReset()
})
// Disposing ends the store's scope and with it the resume and network listeners, which would
// otherwise react to the events of later tests.
afterEach(() => disposePinia(getActivePinia()!))

it('asks once for all who want to know', async () => {
  list.mockResolvedValue(answer('bau'))
  // Reading the current packs creates the store but sends no request.
  expect(currentAppliedPacks()).toEqual([])
  expect(list).not.toHaveBeenCalled()

  const packs = useAppliedPacks()
  // The store marks itself as loaded before the request leaves, so a second user doesn't send
  // another.
  useAppliedPacks()
  await vi.waitFor(() => expect(packs.value).toEqual(['bau']))
  expect(list).toHaveBeenCalledOnce()
})

it('tries again after a failure, and after an answer that is not the server’s', async () => {
  list
    .mockRejectedValueOnce(noNetwork())
    .mockResolvedValueOnce('<html>Wartung</html>' as never)
    .mockResolvedValueOnce(answer('bau'))
  const packs = useAppliedPacks()
  await vi.waitFor(() => {
    // Asking is repeated on purpose: a failed load, or an answer without an array of applied
    // packs, clears the loaded mark, and the next one who asks starts a new request. The third
    // answer is the first usable one.
    useAppliedPacks()
    expect(packs.value).toEqual(['bau'])
  })
})

it('tries again by itself once there is a line', async () => {
  list.mockRejectedValue(noNetwork())
  const packs = useAppliedPacks()
  expect(await awaitAppliedPacks()).toBe(false)
  list.mockResolvedValue(answer('kanzlei'))
  // The failed load left the loaded mark cleared, and only then does a network change ask again.
  for (const change of ['offline', 'online']) dispatchEvent(new Event(change))
  await vi.waitFor(() => expect(packs.value).toEqual(['kanzlei']))
})

it('learns of a pack that was applied while the app was out of sight, and knows the others meanwhile', async () => {
  list.mockResolvedValueOnce(answer('bau')).mockRejectedValueOnce(noNetwork())
  const packs = useAppliedPacks()
  await vi.waitFor(() => expect(packs.value).toEqual(['bau']))
  function comeBack() {
    const visibility = vi.spyOn(document, 'visibilityState', 'get')
    for (const state of ['hidden', 'visible'] as const) {
      visibility.mockReturnValue(state)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    visibility.mockRestore()
  }
  comeBack()
  // A resume asks without withdrawing what is known, so the failed second request leaves the first
  // list valid.
  expect(await awaitAppliedPacks()).toBe(true) // the microphone asks

  list.mockResolvedValue(answer('bau', 'praxis'))
  comeBack()
  await vi.waitFor(() => expect(packs.value).toEqual(['bau', 'praxis']))
})

it('does not vouch for the old list after a pack has been applied', async () => {
  list.mockResolvedValueOnce(answer('bau')).mockRejectedValueOnce(noNetwork())
  expect(await awaitAppliedPacks()).toBe(true)
  // Unlike a resume, a reload withdraws the knowledge before it asks. When the request fails, the
  // old ids remain but the result is false.
  reloadAppliedPacks()
  expect(await awaitAppliedPacks()).toBe(false)
})

it('never shows the packs of another firm', async () => {
  let answerForFormer!: (value: PackList) => void
  list
    .mockResolvedValueOnce(answer('bau'))
    .mockReturnValueOnce(new Promise((resolve) => (answerForFormer = resolve)))
    .mockResolvedValueOnce(answer('privat'))
  const packs = useAppliedPacks()
  await vi.waitFor(() => expect(packs.value).toEqual(['bau']))

  // This request takes the held answer and is still open when the firm changes.
  reloadAppliedPacks()
  workFor('private space')
  // Nobody asks for the packs again here: the store watches the session's owner and loads by
  // itself, since the list was wanted before.
  await vi.waitFor(() => expect(packs.value).toEqual(['privat']))
  answerForFormer(answer('bau'))
  await Promise.resolve()
  // The late answer belongs to a cancelled run, so it must not replace the new firm's list.
  expect(packs.value).toEqual(['privat'])
})
