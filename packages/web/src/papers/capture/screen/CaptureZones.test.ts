/*
 * Mounts the zones against a stubbed list and checks that a change of the offline store's upload
 * counter makes them load that list again.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { ablageApi } from '@/api/tables/ablageApi'
import { iconPlugin } from '@/design/icons/iconPlugin'
import { useOfflineStore } from '@/stores/offline'
import { filingZone } from '@/testing/folders'
import CaptureZones from './CaptureZones.vue'

afterEach(() => vi.restoreAllMocks())

it('counts what the device had kept since an earlier visit, once it is sent', async () => {
  setActivePinia(createPinia())
  const zoneWith = (today: number) => [filingZone('Mandantenpost', { today })]
  // The first load answers 1, later ones 3. “heute 3” therefore proves a fresh request; adding one
  // to the shown number would give 2.
  vi.spyOn(ablageApi.dropzones, 'list').mockResolvedValueOnce(zoneWith(1)).mockResolvedValue(zoneWith(3))
  const zones = mount(CaptureZones, { props: { caseId: '' }, global: { plugins: [iconPlugin] } })
  await flushPromises()
  expect(zones.text()).toContain('heute 1')
  useOfflineStore().uploadedTick += 1
  await flushPromises()
  expect(zones.text()).toContain('heute 3')
  zones.unmount()
})
