/*
 * Mounts the banner with a mocked list of spaces and checks that it says "Privat" only in the
 * personal space of somebody who also has a firm.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { spacesApi } from '@/api/tables/spacesApi'
import PrivateBanner from './PrivateBanner.vue'

const firm = { tenantId: 'firm', kind: 'company' }
const own = { tenantId: 'own', kind: 'personal' }

it.each([
  ['the private space of somebody with a firm', 'own', [firm, own], true],
  ['the firm', 'firm', [firm, own], false],
  ['the private space of somebody without a firm', 'own', [own], false],
])('in %s', async (_, currentTenantId, items, isShown) => {
  // A fresh Pinia for each case keeps the spaces of the previous one out of the stores.
  setActivePinia(createPinia())
  vi.spyOn(spacesApi, 'list').mockResolvedValue({ items, currentTenantId, hasPersonal: true } as never)
  const banner = mount(PrivateBanner)
  await flushPromises()
  expect(banner.text().includes('Privat')).toBe(isShown)
})
