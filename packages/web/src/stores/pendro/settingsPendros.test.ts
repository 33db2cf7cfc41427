/*
 * Exercises the profile store of the settings against a mocked pendrosApi: order and filtering of
 * the list, two switches whose answers cross, and a save whose follow-up load fails. loadedStore
 * gives each test a new Pinia and a store with four profiles, handed over unsorted so that the
 * sorting shows.
 */
import type { PendroConfig } from '@vandrel/shared/wire/pendros'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/api/errors'
import { pendrosApi } from '@/api/tables/pendrosApi'
import { lateAnswer } from '@/testing/lateAnswer'
import { useSettingsPendrosStore } from './settingsPendros'

const profile = (name: string, more: Partial<PendroConfig> = {}): PendroConfig => ({
  id: name,
  name,
  face: 'klassisch',
  color: '#FFD23F',
  greeting: '',
  instructions: '',
  tools: [],
  isDefault: false,
  ...more,
})
const general = profile('Zentrale', { isDefault: true })
const noNetwork = new ApiError(0, 'network', 'Keine Verbindung.')

async function loadedStore() {
  setActivePinia(createPinia())
  vi.spyOn(pendrosApi, 'list').mockResolvedValueOnce([
    profile('Vermieter'),
    profile('Hilfe'),
    profile('Ärzte'),
    general,
  ])
  const store = useSettingsPendrosStore()
  await store.load()
  return store
}

afterEach(() => vi.restoreAllMocks())

it('lists the know-how in German order, without the general and the help profile', async () => {
  const store = await loadedStore()
  expect(store.items[0]).toEqual(general)
  expect(store.knowHow.map(({ name }) => name)).toEqual(['Ärzte', 'Vermieter'])
})

it('takes back only the switch that was refused', async () => {
  const store = await loadedStore()
  // This patch stays open until refuse is called, so the switch of Vermieter completes while that
  // of Ärzte is still pending.
  const refused = lateAnswer<PendroConfig>()
  vi.spyOn(pendrosApi, 'patch')
    .mockReturnValueOnce(refused.promise)
    .mockResolvedValueOnce(profile('Vermieter', { enabled: false }))

  const first = store.setEnabled('Ärzte', false)
  await store.setEnabled('Vermieter', false)
  expect(store.knowHow.map(store.isOn)).toEqual([false, false])
  refused.refuse(noNetwork)
  await expect(first).rejects.toBe(noNetwork)
  expect(store.knowHow.map(store.isOn)).toEqual([true, false])
})

it('counts the general profile as saved when only the list after it fails', async () => {
  const store = await loadedStore()
  const saved = { ...general, greeting: 'Moin {vorname}' }
  vi.spyOn(pendrosApi, 'patch').mockResolvedValue(saved)
  // A saved general profile makes save fetch the list again. fetchList puts this failure into
  // error instead of throwing it, so save still resolves, and defaultPendro comes from the profile
  // that keep has stored.
  vi.spyOn(pendrosApi, 'list').mockRejectedValue(noNetwork)

  await expect(store.save(general.id, saved)).resolves.toEqual(saved)
  expect(store.defaultPendro).toEqual(saved)
})
