/*
 * Mounts the banner for different sets of spaces and compares its whole text, so an empty string
 * means that it says nothing at all.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { spacesApi } from '@/api/tables/spacesApi'
import SpaceBanner from './SpaceBanner.vue'

const firm = { tenantId: 'firm', kind: 'company', name: 'Kessler', home: true }
const other = { tenantId: 'other', kind: 'company', name: 'Brandt', home: false }
const own = { tenantId: 'own', kind: 'personal' }

// Being in a firm that isn't the home one is not enough for a text: with a second firm in the list
// the banner names the current one, while a guest with no other firm sees nothing.
it.each([
  [
    'the private space of somebody with a firm',
    'own',
    [firm, own],
    'Privat – Deine Firma sieht nichts davon.',
  ],
  ['the firm', 'firm', [firm, own], ''],
  ['the private space of somebody without a firm', 'own', [own], ''],
  ['the own one of two firms', 'firm', [firm, other], ''],
  ['the other of two firms', 'other', [firm, other, own], 'Du bist in „Brandt“.'],
  ['a firm that somebody works for as a guest', 'other', [other, own], ''],
])('in %s', async (_, currentTenantId, items, text) => {
  setActivePinia(createPinia())
  vi.spyOn(spacesApi, 'list').mockResolvedValue({ items, currentTenantId, hasPersonal: true } as never)
  const banner = mount(SpaceBanner)
  await flushPromises()
  expect(banner.text()).toBe(text)
})
