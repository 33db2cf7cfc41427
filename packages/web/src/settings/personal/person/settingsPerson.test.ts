/*
 * Runs the store of the personal profile against a mocked API: what a load passes on to the
 * device, what a deletion leaves behind, and which answer wins when a load and a save overlap.
 */
import type { ServerProfile } from '@vandrel/shared/wire/profile'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { profileApi } from '@/api/tables/profileApi'
import { isPlaceHintOn } from '@/stores/chat/placeHint'
import { useProfileStore } from '@/stores/account/profile'
import { useSettingsPersonStore } from './settingsPerson'

/**
 * The hints differ from the profile itself in the start view, so a test can tell which of the two
 * is followed. The total of 3 exceeds the two listed items on purpose of the arithmetic below.
 */
const PROFILE: ServerProfile = {
  role: 'buero',
  jobs: [],
  workplaces: [],
  salutation: 'sie',
  inputPreference: 'tippen',
  startView: null,
  hints: { salutation: 'sie', startView: 'heute' },
  privacy: { routines: true, style: true, place: true },
  learned: {
    total: 3,
    items: [
      { signal: 'Brandner', target: 'Rechnungen', byYou: true },
      { signal: 'Finanzamt', target: 'Steuern', byYou: false },
    ],
  },
}
const offline = () => Promise.reject(new ApiError(0, 'network', 'Keine Verbindung.'))

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
})
afterEach(() => vi.restoreAllMocks())

// The profile has no start view of its own, so "heute" can only come from the hints. The store
// doesn't await the mirroring, hence the wait.
it('lets this device follow the profile', async () => {
  vi.spyOn(profileApi, 'get').mockResolvedValue(PROFILE)
  await useSettingsPersonStore().load()
  await vi.waitFor(() => expect(useProfileStore().data).toMatchObject({ anrede: 'sie', startArea: 'heute' }))
  expect(isPlaceHintOn()).toBe(true)
})

it('shows nothing that is deleted, even when the load after it fails', async () => {
  // Only the first load succeeds; the ones that follow each deletion fail.
  vi.spyOn(profileApi, 'get').mockResolvedValueOnce(PROFILE).mockImplementation(offline)
  vi.spyOn(profileApi, 'forgetLearned').mockResolvedValue({ deleted: 2 })
  vi.spyOn(profileApi, 'reset').mockResolvedValue(undefined)
  const person = useSettingsPersonStore()
  await person.load()

  await person.forgetLearned()
  // Without a filter only the entries marked as the user's own go, and the total falls by what the
  // server reports: 3 - 2 = 1.
  expect(person.data?.learned).toEqual({ total: 1, items: [PROFILE.learned!.items[1]] })
  await person.reset()
  expect([person.data, person.error]).toEqual([null, 'Keine Verbindung.'])
})

it('keeps a saved change when a load that began earlier answers last', async () => {
  let answer!: (profile: ServerProfile) => void
  // The load stays open until the test calls `answer`, which lets the save finish in between.
  vi.spyOn(profileApi, 'get').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  vi.spyOn(profileApi, 'update').mockResolvedValue({ ...PROFILE, role: 'inhaber' })
  const person = useSettingsPersonStore()
  const loading = person.load()
  await person.update({ role: 'inhaber' })
  answer(PROFILE)
  await loading
  // The save cancels the load, so its late answer is dropped. A cancelled load no longer resets
  // `loading` either, which is why the save has to do it.
  expect([person.data?.role, person.loading]).toEqual(['inhaber', false])
})
