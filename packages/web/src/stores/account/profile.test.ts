/*
 * Follows the profile from stored or served data to what the store shows and which switches it
 * sets on the device. Each test begins with empty storage and a fresh Pinia. Where a test sets a
 * second Pinia, it plays a page opened again: the new store shares nothing with the old one but
 * what was stored. Answers of the server come from a spy on `profileApi.get`, whose failure must
 * leave the device with what it knows.
 */
import type { ServerProfile } from '@vandrel/shared/wire/profile'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setToken } from '@/api/client'
import { ApiError } from '@/api/errors'
import { profileApi } from '@/api/tables/profileApi'
import { geoPolicy } from '@/platform/position'
import { transcribeOptions } from '@/platform/transcribeOptions'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '../auth'
import { isPlaceHintOn, setPlaceHint } from '../chat/placeHint'
import { normalizeLocalProfile } from './localProfile'
import { useProfileStore } from './profile'

const stored = () => JSON.parse(localStorage.getItem('zandro.profile') ?? 'null')

beforeEach(() => {
  // A profile store starts reading as soon as it is created, so storage has to be empty before a
  // test makes one.
  localStorage.clear()
  setActivePinia(createPinia())
})
afterEach(() => {
  // With a token left over, the store of the next test would ask the server.
  setToken(null)
  vi.restoreAllMocks()
})

// The first two differ only in `v`: without it `heute` was merely the old default, with 2 it is a
// choice. Other start areas stay whatever the version.
it.each([
  ['the day as start of an old version', { startArea: 'heute' }, { startArea: 'chat' }],
  ['the day as chosen start', { startArea: 'heute', v: 2 }, { startArea: 'heute' }],
  ['another start of an old version', { startArea: 'suche' }, { startArea: 'suche' }],
  ['an unknown state', { state: 'XX' }, { state: 'NW' }],
  ['a photo from the web', { avatar: 'https://example.org/a.png' }, { avatar: null }],
  ['switches that are no booleans', { geo: 'false', calendar: 1 }, { geo: true, calendar: false }],
  ['no record at all', ['du'], { anrede: 'du', view: 'grid' }],
])('reads %s', (_case, value, expected) => {
  expect(normalizeLocalProfile(value)).toMatchObject(expected)
})

it('keeps a change and lets the device follow its switches', async () => {
  const profile = useProfileStore()
  await profile.set('geo', false)
  await profile.set('vocab', false)
  await profile.set('startArea', 'heute')
  expect([geoPolicy.allowed, transcribeOptions.vocab]).toEqual([false, false])
  expect(stored()).toMatchObject({ v: 2, geo: false, startArea: 'heute' })

  // Forces the values to come back from storage instead of from the memory of the first store.
  setActivePinia(createPinia())
  const reopened = useProfileStore()
  await reopened.init()
  expect(reopened.startPath).toBe('/heute')
  expect(reopened.describe().map(({ value }) => value)).toEqual([
    'Du',
    'Kacheln',
    'Heute',
    'Nordrhein-Westfalen',
    'aus',
    'aus',
    'aus',
    'keins',
  ])

  await reopened.clearAll()
  expect([reopened.startPath, stored()]).toEqual(['/', null])
})

// 'Sie' with a capital is not an allowed value, so the default 'du' holds, and an empty start view
// leads to `/`. In the last case the hint goes before the field of the same name, so `garten` is
// never looked at.
it.each([
  [{ salutation: 'sie', startView: 'team' }, 'sie', '/team'],
  [{ salutation: 'Sie', startView: '' }, 'du', '/'],
  [{ salutation: 'du', startView: 'garten', hints: { startView: 'suche' } }, 'du', '/suche'],
])('follows the profile of the user: %j', async (server, anrede, path) => {
  setToken('abc')
  const get = vi.spyOn(profileApi, 'get').mockResolvedValue(server as ServerProfile)
  const profile = useProfileStore()
  await profile.init()
  // `init` doesn't wait for the server, so its answer may arrive after the line above.
  await vi.waitFor(() => expect([profile.anrede, profile.startPath]).toEqual([anrede, path]))
  expect(get).toHaveBeenCalledOnce()
})

it('shows photo, salutation and start area to their owner only, and the switches to everybody', async () => {
  vi.spyOn(profileApi, 'get').mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
  const hers = { anrede: 'sie', startArea: 'heute', avatar: 'data:image/png,anna' }
  // The record names no user, so it counts for the one signed in, anna. Loading writes it back
  // under her id; otherwise ben would inherit it.
  localStorage.setItem('zandro.profile', JSON.stringify({ ...hers, geo: false, v: 2 }))
  await useAuthStore().setSession(sessionOf('anna'))
  await useProfileStore().init()

  await useAuthStore().setSession(sessionOf('ben'))
  expect(useProfileStore().data).toMatchObject({ anrede: 'du', startArea: 'chat', avatar: null, geo: false })
  // Saving makes ben the owner of the record and moves anna's part to `others`, from where it must
  // come back below.
  await useProfileStore().set('startArea', 'team')

  setActivePinia(createPinia())
  await useAuthStore().setSession(sessionOf('anna'))
  await useProfileStore().init()
  expect(useProfileStore().data).toMatchObject(hers)
})

it('tells no place after that was switched off on another device, nor without being asked by the next user', async () => {
  const get = vi.spyOn(profileApi, 'get').mockResolvedValue({ privacy: { place: false } } as ServerProfile)
  setPlaceHint(true)
  await useAuthStore().setSession(sessionOf('anna'))
  await useProfileStore().init()
  await vi.waitFor(() => expect(isPlaceHintOn()).toBe(false))

  // Without an answer from the server, only the change of session can switch the hint off.
  get.mockRejectedValue(new ApiError(0, 'network', 'Kein Netz.'))
  setPlaceHint(true)
  await useAuthStore().setSession(sessionOf('ben'))
  expect(isPlaceHintOn()).toBe(false)
})
