/*
 * Checks that `useAudience` goes by the role alone at first and corrects itself when the spaces
 * arrive: in a private space an owner is no admin, while a developer stays one.
 */
import type { SpaceList } from '@vandrel/shared/wire/spaces'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { spacesApi } from '@/api/tables/spacesApi'
import { sessionOf } from '@/testing/sessions'
import { useAuthStore } from '../auth'
import { useSpacesStore } from './spaces'
import { useAudience } from './useAudience'

test.each([
  [false, 'admin', 'user'],
  [true, 'developer', 'developer'],
])(
  'an owner (developer: %s) is %s until the space turns out to be private, then %s',
  async (developer, before, after) => {
    setActivePinia(createPinia())
    const { token, user, tenant } = sessionOf('miriam', 'private')
    // Must come before `useAudience`, which loads the spaces only if there is a token.
    useAuthStore().$patch({ token, user: { ...user, role: 'owner', developer }, tenant })
    const spaces = {
      items: [{ tenantId: 'private', kind: 'personal', current: true }],
      currentTenantId: 'private',
    }
    vi.spyOn(spacesApi, 'list').mockResolvedValue(spaces as SpaceList)

    const { audience, notice } = useAudience()
    // Nothing was awaited yet, so the list is empty and `inPersonal` still false.
    expect([audience.value, notice.value]).toEqual([before, 'admin'])

    await vi.waitUntil(() => useSpacesStore().loaded)
    expect([audience.value, notice.value]).toEqual([after, 'personal'])
  },
)
