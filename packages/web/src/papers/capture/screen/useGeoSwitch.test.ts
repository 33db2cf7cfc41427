/*
 * Checks that the profile's `geo` setting overrules consent already stored on the device: the
 * switch then reads off, and trying to turn it on ends in a toast instead of a change.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { CAPTURE_GEO_KEY } from '@/platform/position'
import { useProfileStore } from '@/stores/account/profile'
import { useToast } from '@/stores/toasts'
import { useGeoSwitch } from './useGeoSwitch'

it('is off, and says why, while the profile lets this device tell no place', async () => {
  localStorage.setItem(CAPTURE_GEO_KEY, '1')
  setActivePinia(createPinia())
  const { geoOn, setGeo } = useGeoSwitch()
  // Consent arrives through a promise, so the switch starts out off.
  await vi.waitFor(() => expect(geoOn.value).toBe(true))

  await useProfileStore().set('geo', false)
  expect(geoOn.value).toBe(false)
  await setGeo(true)
  expect(useToast().toasts.at(-1)?.text).toContain('Persönlich')
  expect(geoOn.value).toBe(false)
})
